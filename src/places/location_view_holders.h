// The views of the loaded location. Empty between two locations.
#pragma once

#include "engine/container/holder.h"
#include "world/location_parts.h"

/// Makes `Holder` a holder of another interface too, with the same view.
template <class Holder, class Contract>
class PartHolder : public Contract {
public:
    decltype(std::declval<Contract&>().Value()) Value() const final {
        return static_cast<const Holder&>(*this).Whole();
    }
};

/// For a regular match.
class GameLocationViewHolder final : public AHolder<Ref<IGameLocationView>, IGameLocationViewHolder>,
                                     public PartHolder<GameLocationViewHolder, ILocationViewHolder>,
                                     public PartHolder<GameLocationViewHolder, ITrainViewHolder>,
                                     public PartHolder<GameLocationViewHolder, IMissionTriggerHolder> {
public:
    using Interfaces = TypeList<IGameLocationViewHolder, ILocationViewHolder, ITrainViewHolder, IMissionTriggerHolder>;
    Ref<IGameLocationView> Whole() const { return AHolder::Value(); }
};
