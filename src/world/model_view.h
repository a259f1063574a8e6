// The body of a character. It is a child of the character's view, and is reused for the next character.
#pragma once

#include "engine/animation/animator.h"
#include "engine/scene/scene_object.h"
#include "model/uid.h"

class APersistentBuff;
class FootstepHandler;
class Model;

class AModelView : public Component {
public:
    virtual ::Animator& Animator() const = 0;
    virtual const std::vector<Ref<Model>>& Renderers() const = 0;
    /// Points that attacks aim at.
    virtual std::vector<Ref<Transform>> TargetPoints() const { return {}; }

    /// The `Uid` of the entity that the body belongs to.
    ::Uid Uid() const { return uid_; }
    void AssignUid(::Uid uid) { uid_ = uid; }

    /// Sets the body up at the first call.
    void EnsureInit();
    ::FootstepHandler& FootstepHandler();
    /// The buffs that are components of the body.
    const std::vector<APersistentBuff*>& PersistentBuffs();

    void SetDespawn(std::function<void(AModelView&)> despawn) { despawn_ = std::move(despawn); }
    /// Resets the animator and returns the body to its pool.
    void Dispose();

private:
    ::Uid uid_;
    Ref<::FootstepHandler> footstepHandler_;
    std::optional<std::vector<APersistentBuff*>> persistentBuffs_;
    std::function<void(AModelView&)> despawn_;
};
