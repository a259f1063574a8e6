// Animators as their files describe them; docs/animation.md shows the grammar.
#pragma once

#include "engine/animation/animator.h"

/// A turn of a bone (degrees, from its rest), or a shift of the hips (metres), at a part of the clip.
struct PoseKey {
    float at = 0, x = 0, y = 0, z = 0;
    FIELDS(PoseKey, at, x, y, z)
};

/// Calls a method by name when the clip comes by.
struct ClipEvent {
    float at = 0;
    std::string call;
    int value = 0;
    FIELDS(ClipEvent, (at, Required()), (call, Required()), value)
};

/// How far each bone is turned from its rest, and how much that counts: a clip moves only some of them.
struct Pose {
    std::array<Quaternion, BoneCount> turns;
    std::array<float, BoneCount> weights{};
    Vector3 hips; // shifted by

    /// On its way to another.
    void Blend(const Pose& other, float part);
    /// Under another, which covers only what it moves.
    void Cover(const Pose& other, float weight);
};

struct Clip {
    float length = 1; // seconds
    bool loop = false;
    /// What only the left side does, the right side does half a round later.
    bool steps = false;
    std::map<EBone, std::vector<PoseKey>> bones;
    std::vector<PoseKey> hips;
    std::vector<ClipEvent> events;
    FIELDS(Clip, length, loop, steps, bones, hips, events)

    void Prepare(std::array<bool, BoneCount>& moves);
    /// The time counts rounds.
    Pose Sample(float time) const;

private:
    struct Track {
        EBone bone;
        float shift; // in rounds
        std::vector<std::pair<float, Quaternion>> keys;
    };
    std::vector<Track> tracks_;
};

/// "Jump", "!Grounded", "Speed > 0.5", "AttackType = 2"
struct Condition {
    std::string parameter;
    char compare = '!'; // = ! < >; flags are compared with 0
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
    std::vector<Condition> when;     // all of them
    std::optional<float> after;      // and not before so many rounds of the state
    float time = 0.15f;              // that it takes, in seconds
    std::vector<std::string> except; // states that it does not leave
    FIELDS(Transition, (to, Required()), when, after, time, except)
};

/// The behaviours of a state, by class, with their fields.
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
    std::vector<Blend> blend; // instead of one clip: several, each at a place in the plane of one or two parameters
    std::vector<std::string> by;
    std::optional<float> length; // of a state without a clip
    float speed = 1;
    std::string speedBy;   // a parameter that multiplies it
    bool anywhere = false; // begins somewhere in its clip, for each animator elsewhere: a crowd does not march
    BehaviourList behaviours;
    std::vector<Transition> next; // the first that holds
    FIELDS(AnimatorState, clip, blend, by, length, speed, speedBy, anywhere, behaviours, next)

    std::string name;
    int id = 0;   // of the name
    int path = 0; // of "Layer.State"
    std::vector<size_t> byIndex;
    std::optional<size_t> speedIndex;
    size_t firstBehaviour = 0;
};

struct AnimatorLayer {
    std::string name;
    float weight = 1;
    std::string start;
    std::map<std::string, AnimatorState> states;
    std::vector<Transition> any; // from every other state
    FIELDS(AnimatorLayer, (name, Required()), weight, (start, Required()), states, any)
};

/// Parameters by name with what they start with: 0.5 is a number, 0 a whole one, true a flag, "trigger" is reset by
/// what it starts.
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
    std::string use;   // another controller: the same states, with clips of its own
    std::string clips; // a file in data/animators/clips/
    ParameterList parameters;
    std::vector<AnimatorLayer> layers;
    FIELDS(AnimatorController, use, clips, parameters, layers)

    std::map<std::string, Clip> loaded;
    std::array<bool, BoneCount> moves{}; // bones that some clip turns; the others are left to others

    static std::shared_ptr<const AnimatorController> Load(Resources& resources, const std::string& name);
};
