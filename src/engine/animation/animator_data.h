// Animators as their files describe them; docs/animation.md shows the grammar.
#pragma once

#include "engine/animation/animator.h"

/// A rotation of a bone (degrees from its resting pose) or a shift of the hips (metres). `at` is 0 to 1 in the clip.
struct PoseKey {
    float at = 0, x = 0, y = 0, z = 0;
    FIELDS(PoseKey, at, x, y, z)
};

/// A call of a method when the clip reaches `at`, 0 to 1; see `IClipEventReceiver`.
struct ClipEvent {
    float at = 0;
    std::string call;
    int value = 0;
    FIELDS(ClipEvent, (at, Required()), (call, Required()), value)
};

/// The rotation of each bone from its resting pose. The weight of a bone is 0 if the clip does not move it.
struct Pose {
    std::array<Quaternion, BoneCount> turns;
    std::array<float, BoneCount> weights{};
    Vector3 hips; // metres from their resting position

    void Blend(const Pose& other, float part);
    /// Applies another pose on top. Bones that the other pose does not move stay as they are.
    void Cover(const Pose& other, float weight);
};

struct Clip {
    float length = 1; // seconds
    bool loop = false;
    /// Whether right bones without keys repeat the movements of the left ones, half a clip later, as in walking.
    bool steps = false;
    std::map<EBone, std::vector<PoseKey>> bones;
    std::vector<PoseKey> hips;
    std::vector<ClipEvent> events;
    FIELDS(Clip, length, loop, steps, bones, hips, events)

    void Prepare(std::array<bool, BoneCount>& moves);
    /// `time` is in lengths of the clip.
    Pose Sample(float time) const;

private:
    struct Track {
        EBone bone;
        float shift; // in lengths of the clip
        std::vector<std::pair<float, Quaternion>> keys;
    };
    std::vector<Track> tracks_;
};

/// "Jump", "!Grounded", "Speed > 0.5", "AttackType = 2"
struct Condition {
    std::string parameter;
    char compare = '!'; // `=`, `<`, `>`, or `!` for equal to 0
    float value = 0;
    size_t index = 0;

    bool Holds(float present) const;
};
template <>
struct CustomField<Condition> {
    static constexpr std::string_view Name = "condition";
    static void Read(const Json& json, Condition& value, JsonReader& reader);
    static Json Write(const Condition& value);
};

struct Transition {
    std::string to;
    std::vector<Condition> when;     // all must hold
    std::optional<float> after;      // not before the clip has played this many times
    float time = 0.15f;              // duration in seconds
    std::vector<std::string> except; // not from these states
    FIELDS(Transition, (to, Required()), when, after, time, except)
};

/// The behaviour classes of a state, each with the values of its fields.
struct BehaviourList {
    std::vector<std::pair<const StateBehaviourType*, Json>> list;
};
std::unique_ptr<StateBehaviour> MakeBehaviour(const StateBehaviourType& type, const Json& fields, JsonReader& reader);
template <>
struct CustomField<BehaviourList> {
    static constexpr std::string_view Name = "behaviours";
    static void Read(const Json& json, BehaviourList& value, JsonReader& reader);
    static Json Write(const BehaviourList& value);
};

struct AnimatorState {
    struct Blend {
        std::string clip;
        Vector2 at;
        const Clip* found = nullptr;
        FIELDS(Blend, (clip, Required()), at)
    };
    std::string clip;
    std::vector<Blend> blend; // instead of `clip`: several clips, mixed according to the parameters in `by`
    std::vector<std::string> by;
    std::optional<float> length; // seconds, for a state without a clip
    float speed = 1;
    std::string speedBy;   // a parameter that multiplies `speed`
    bool anywhere = false; // each animator starts at another point of the clip, so that a crowd does not move in step
    BehaviourList behaviours;
    std::vector<Transition> next; // the first one whose conditions hold is taken
    FIELDS(AnimatorState, clip, blend, by, length, speed, speedBy, anywhere, behaviours, next)

    std::string name;
    int id = 0;   // hash of the name
    int path = 0; // hash of "Layer.State"
    std::vector<size_t> byIndex;
    std::optional<size_t> speedIndex;
    size_t firstBehaviour = 0;
};

struct AnimatorLayer {
    std::string name;
    float weight = 1;
    std::string start;
    std::map<std::string, AnimatorState> states;
    std::vector<Transition> any; // from any other state
    FIELDS(AnimatorLayer, (name, Required()), weight, (start, Required()), states, any)
};

/// Parameters by name, with their initial values: 0.5 is a float, 0 an int, true a bool. A "trigger" is reset by the
/// transition that it starts.
struct ParameterList {
    std::vector<AnimatorParameter> list;
};
template <>
struct CustomField<ParameterList> {
    static constexpr std::string_view Name = "parameters";
    static void Read(const Json& json, ParameterList& value, JsonReader& reader);
    static Json Write(const ParameterList& value);
};

struct AnimatorController {
    std::string use;   // another controller, whose states are played with the clips of this one
    std::string clips; // a file in data/animators/clips/
    ParameterList parameters;
    std::vector<AnimatorLayer> layers;
    FIELDS(AnimatorController, use, clips, parameters, layers)

    std::map<std::string, Clip> loaded;
    std::array<bool, BoneCount> moves{}; // bones that a clip turns; the animator does not change the others

    static std::shared_ptr<const AnimatorController> Load(Resources& resources, const std::string& name);
};
