// The base of systems that change one number of many entities.
#pragma once

#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "model/uid.h"

/// Applies the commands of one context to entities of another. All commands for the same entity since the last run
/// become one change, so that limits apply to their sum and listeners are notified once. Derived systems choose their
/// commands with the trigger and the filter. The filter must skip commands that are flagged as destroyed.
template <class TValue, class TObservedContext, class TTargetContext>
class AChangeParameterSystem : public AReactiveSystemWithPool<EntityOf<TObservedContext>> {
protected:
    using Action = EntityOf<TObservedContext>;
    using Target = EntityOf<TTargetContext>;

    explicit AChangeParameterSystem(TObservedContext& observed = Need(), TTargetContext& target = Need())
        : AReactiveSystemWithPool<Action>(observed), target_(target) {}

    virtual Uid GetTarget(const Action& action) const = 0;
    virtual TValue GetDelta(const Action& action) const = 0;
    /// Works for numbers. Override it for records.
    virtual TValue Add(const TValue& base, const TValue& added) const {
        if constexpr (requires { base + added; }) return base + added;
        else throw std::logic_error("[" + NameOf(*this) + "] Add must be overridden for records");
    }
    /// Called once for each target, even if the sum is 0.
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
    std::vector<std::pair<Uid, TValue>> totals_; // in the order of their first command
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
