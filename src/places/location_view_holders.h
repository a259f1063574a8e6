// Where the views of the location that is up are found. Empty between two locations.
#pragma once

#include "engine/container/holder.h"
#include "world/location_parts.h"

/// Gives the whole view as one of its parts.
template <class Holder, class Contract>
class PartHolder : public Contract {
public:
    decltype(std::declval<Contract&>().Value()) Value() const final {
        return static_cast<const Holder&>(*this).Whole();
    }
};

/// In a regular match.
class GameLocationViewHolder final : public AHolder<Ref<IGameLocationView>, IGameLocationViewHolder>,
                                     public PartHolder<GameLocationViewHolder, ILocationViewHolder>,
                                     public PartHolder<GameLocationViewHolder, ITrainViewHolder>,
                                     public PartHolder<GameLocationViewHolder, IMissionTriggerHolder> {
public:
    using Interfaces = TypeList<IGameLocationViewHolder, ILocationViewHolder, ITrainViewHolder, IMissionTriggerHolder>;
    Ref<IGameLocationView> Whole() const { return AHolder::Value(); }
};
