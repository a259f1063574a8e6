// Plays the animations of characters. Rules of the game depend on their timing, such as the moment of a blow.
#pragma once

#include "engine/animation/bones.h"
#include "engine/data/math_fields.h"
#include "engine/scene/component.h"
#include "engine/streams/subscription.h"

class Animator;
class Clock;
class FrameLoop;
class Resources;
struct AnimatorController;

enum class ParameterType { Float, Int, Bool, Trigger };

struct AnimatorParameter {
    std::string name;
    int id = 0;
    ParameterType type{};
    float value = 0; // the initial value
};

struct AnimatorStateInfo {
    int id = 0;               // hash of the name
    int fullPath = 0;         // hash of "Layer.State"
    float normalizedTime = 0; // in lengths of the clip: 2.5 in the middle of the third round
    float length = 0, speed = 1;
    bool loops = false;
};

/// Code that runs while a state plays. Each animator has its own instance. During a transition, the old state still
/// gets updates. Its `OnStateExit` is called at the end.
class StateBehaviour {
public:
    virtual ~StateBehaviour() = default;
    virtual void OnStateEnter(Animator& /*animator*/, const AnimatorStateInfo& /*state*/, int /*layer*/) {}
    virtual void OnStateUpdate(Animator& /*animator*/, const AnimatorStateInfo& /*state*/, int /*layer*/) {}
    virtual void OnStateExit(Animator& /*animator*/, const AnimatorStateInfo& /*state*/, int /*layer*/) {}
    FIELDS(StateBehaviour, )
};

/// A behaviour class that animator files can use by its name.
struct StateBehaviourType {
    std::string_view name;
    std::unique_ptr<StateBehaviour> (*make)();
    const FieldTable& (*fields)();

    static const StateBehaviourType* Find(std::string_view name);
    static std::vector<std::string_view> Names();
    static int Register(StateBehaviourType type);
};
#define REGISTER_STATE_BEHAVIOUR(Class)                                                                                \
    [[maybe_unused]] static const int registered##Class = StateBehaviourType::Register(                                \
        {#Class, []() -> std::unique_ptr<StateBehaviour> { return std::make_unique<Class>(); },                        \
         []() -> const FieldTable& { return Class::Fields<Class>(); }});

/// A component on the animator's object that handles the events of clips. `OnClipEvent` returns whether it has the
/// method:
/// `return method == "PlayClimb" && (PlayClimb(), true);`
struct IClipEventReceiver {
    virtual ~IClipEventReceiver() = default;
    virtual bool OnClipEvent(std::string_view method, int value) = 0;
};

class Animator final : public Component {
public:
    Animator();
    ~Animator() override;

    /// Returns the id of a parameter or state: a hash of its name, which is the same in every run of the game.
    static int Hash(std::string_view name);

    /// The name of a file in `data/animators/`. Setting it restarts the animator, even if the name is the same.
    const std::string& Controller() const { return controller_; }
    void Controller(std::string name);

    bool GetBool(int id) const { return Get(id) != 0; }
    void SetBool(int id, bool value) { Set(id, value); }
    int GetInteger(int id) const { return static_cast<int>(Get(id)); }
    void SetInteger(int id, int value) { Set(id, static_cast<float>(value)); }
    float GetFloat(int id) const { return Get(id); }
    void SetFloat(int id, float value) { Set(id, value); }
    void SetTrigger(int id) { Set(id, 1); }
    void ResetTrigger(int id) { Set(id, 0); }
    std::span<const AnimatorParameter> Parameters() const;

    /// −1 if there is no such layer.
    int LayerIndex(std::string_view name) const;
    float LayerWeight(int layer) const;
    void LayerWeight(int layer, float weight);

    AnimatorStateInfo CurrentState(int layer) const;
    bool IsInTransition(int layer) const;
    /// The state that the transition leads to, or the current state if there is no transition.
    AnimatorStateInfo NextState(int layer) const;

    template <class T>
    std::vector<T*> GetBehaviours() const {
        std::vector<T*> all;
        for (auto& behaviour : Behaviours())
            if (auto* found = dynamic_cast<T*>(behaviour.get())) all.push_back(found);
        return all;
    }
    template <class T>
    T* GetBehaviour() const {
        auto all = GetBehaviours<T>();
        return all.empty() ? nullptr : all.front();
    }

    /// Null if there is no such bone.
    Transform* Bone(EBone bone) const;
    /// Shows the current pose at once, even while the animator is switched off.
    void Refresh() { Update(0); }

    DERIVED_FIELDS(Animator, Component, controller_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Animators;
    struct Run;
    struct Skeleton;

    float Get(int id) const;
    void Set(int id, float value);
    const std::vector<std::unique_ptr<StateBehaviour>>& Behaviours() const;
    /// Starts the animator at the first use.
    Run& Running() const;
    Skeleton& Bones() const;
    void Update(float seconds);
    void ShowPose(Run& run);

    std::string controller_;
    mutable std::shared_ptr<Run> run_;
    mutable std::unique_ptr<Skeleton> skeleton_;
};

/// Updates all animators in the phase `Animation` of each frame, in the order in which they were switched on.
class Animators {
public:
    Animators(FrameLoop& loop, Clock& clock, Resources& resources);

    std::shared_ptr<const AnimatorController> Load(const std::string& name);

private:
    friend class Animator;
    void Update();

    Clock& clock_;
    Resources& resources_;
    std::vector<Ref<Animator>> playing_;
    Subscription subscription_;
};
