#pragma once

#include "model/systems/bootstrap.h"
#include "vitals/change_systems.h"

/// Multiplies the changes of one subject right before `ChangeSystem` applies them. Removes itself when it is destroyed,
/// at the latest when the world is cleared.
template <class Change, class ChangeSystem>
class ScaleChangesSystem final : public AEachReactiveSystem<AttributeActionEntity> {
public:
    ScaleChangesSystem(AttributeActionContext& actions, IGameFeature& feature, Uid subject, float multiplier,
                       bool (*counts)(float delta))
        : AEachReactiveSystem(actions), feature_(feature), subject_(subject), multiplier_(multiplier), counts_(counts) {
    }
    ~ScaleChangesSystem() override { Leave(); }

    void Join() { feature_.AddBefore<ChangeSystem>(*this); }
    void Leave() { feature_.Remove(*this); }

protected:
    Trigger GetTrigger() const override { return Change::Command().Added(); }
    bool Filter(const AttributeActionEntity& action) const override {
        return AReactiveSystemWithPool::Filter(action) && Change::Of(action).Target == subject_ &&
               (!counts_ || counts_(Change::Of(action).Delta));
    }
    void ExecuteOne(AttributeActionEntity& action) override { Silently(Change::Of(action)).Delta *= multiplier_; }

private:
    IGameFeature& feature_;
    const Uid subject_;
    const float multiplier_;
    bool (*const counts_)(float delta); // null: all changes count
};
