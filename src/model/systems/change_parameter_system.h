// The base of systems that change one number of many entities.
#pragma once

#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "model/uid.h"

/// Commands of one context ask for changes of entities in another one. All that ask for the same entity since the last
/// run are one change, so that bounds hold for their sum and listeners hear of it once. The concrete system says by its
/// trigger and filter which commands are its own; the filter passes over those that are flagged as destroyed.
template <class TValue, class TObservedContext, class TTargetContext>
class AChangeParameterSystem : public AReactiveSystemWithPool<EntityOf<TObservedContext>> {
protected:
    using Action = EntityOf<TObservedContext>;
    using Target = EntityOf<TTargetContext>;

    explicit AChangeParameterSystem(TObservedContext& observed = Need(), TTargetContext& target = Need())
        : AReactiveSystemWithPool<Action>(observed), target_(target) {}

    virtual Uid GetTarget(const Action& action) const = 0;
    virtual TValue GetDelta(const Action& action) const = 0;
    /// Numbers know how; records must say it.
    virtual TValue Add(const TValue& base, const TValue& added) const {
        if constexpr (requires { base + added; }) return base + added;
        else throw std::logic_error("[" + NameOf(*this) + "] does not say how to add");
    }
    /// Called once for each target, also if the sum is 0.
    virtual void UpdateParameter(Target& entity, const TValue& delta) = 0;

    void Execute(std::span<Action* const> actions) final {
        totals_.clear();
        for (Action* action : actions) {
            action->isDestroyed(true);
            Uid target = GetTarget(*action);
            auto total = std::ranges::find_if(totals_, [&](auto& known) { return known.first == target; });
            if (total == totals_.end()) totals_.emplace_back(target, GetDelta(*action));
            else total->second = Add(total->second, GetDelta(*action));
        }
        for (auto& [target, total] : totals_) {
            if (Target* entity = target_.GetEntityWithUid(target)) UpdateParameter(*entity, total);
            else Log::Warning("[{0}] There is no {1} to change", NameOf(*this), target);
        }
    }

private:
    TTargetContext& target_;
    std::vector<std::pair<Uid, TValue>> totals_; // in order of their first command
};

class AttributeActionContext;
class AttributeContext;
class BodyPartsActionContext;
class BodyPartsContext;
class ActionContext;
class GameContext;

template <class TValue>
using AAttributeChangeParameterSystem = AChangeParameterSystem<TValue, AttributeActionContext, AttributeContext>;
template <class TValue>
using ABodyPartsChangeParameterSystem = AChangeParameterSystem<TValue, BodyPartsActionContext, BodyPartsContext>;
template <class TValue>
using AGameChangeParameterSystem = AChangeParameterSystem<TValue, ActionContext, GameContext>;
