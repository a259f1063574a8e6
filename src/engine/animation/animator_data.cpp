/*
 * Mixes and samples poses, reads and writes the parts of animator files, and prepares a loaded
 * controller for playing. `AnimatorController::Load` reads the controller and its clips, then the
 * linker checks the names in it and replaces searches by name with pointers and indices. Linking
 * also prepares each clip's tracks, which `Clip::Sample` needs. Errors in names thus appear at
 * loading, and the player can use the stored indices without checking them.
 */
#include "engine/animation/animator_data.h"

#include "engine/data/resources.h"
#include "engine/data/text.h"

// --- poses ---

void Pose::Blend(const Pose& other, float part) {
    // `weights` tells how far a pose determines each bone. If both poses have a bone fully and
    // `part` is 0.25, it turns a quarter of the way.
    for (size_t i = 0; i < BoneCount; i++) {
        float own = weights[i] * (1 - part), others = other.weights[i] * part;
        weights[i] = own + others;
        // A bone that only the other pose moves takes that turn whole, and its lower weight makes
        // it fade in. The division is valid because `others` is above 0.
        if (others > 0) turns[i] = own > 0 ? Slerp(turns[i], other.turns[i], others / weights[i]) : other.turns[i];
    }
    hips = Lerp(hips, other.hips, part);
}

void Pose::Cover(const Pose& other, float weight) {
    // Lays the other pose on top: a bone with weight 0.5 in a layer of weight 0.5 turns a quarter
    // of the way, and bones the layer does not move keep their turn. The weights of this pose stay
    // unchanged.
    for (size_t i = 0; i < BoneCount; i++)
        if (float part = other.weights[i] * weight; part > 0)
            turns[i] = part < 1 ? Slerp(turns[i], other.turns[i], part) : other.turns[i];
    // Hip offsets of the layers add up instead of replacing each other.
    hips += other.hips * weight;
}

// Turns the keys into the tracks that `Sample` reads, so it must run first. `moves` is only ever
// set to true here, so it collects the bones of all clips it is passed to.
void Clip::Prepare(std::array<bool, BoneCount>& moves) {
    tracks_.clear();
    for (auto& [bone, keys] : bones) {
        Track track{bone, 0, {}};
        for (const PoseKey& key : keys) track.keys.emplace_back(key.at, Quaternion::Euler(key.x, key.y, key.z));
        // Adds a copy, so `track` can be reworked into the other side below.
        tracks_.push_back(track);
        auto other = static_cast<EBone>(static_cast<int>(bone) + 1); // in `EBone`, right follows left
        // Only clips with `steps` get a mirrored side, and keys written for the right bone take
        // precedence.
        if (!steps || !NameOf(bone).starts_with("Left") || bones.contains(other)) continue;
        track.bone = other;
        // The right side does what the left does half a round later: at 0 it shows the left side's
        // pose at 0.5.
        track.shift = 0.5f;
        // Mirrors the turn between left and right: turns about x stay, those about y and z are
        // reversed.
        for (auto& [at, turn] : track.keys) turn = {turn.x, -turn.y, -turn.z, turn.w};
        tracks_.push_back(std::move(track));
    }
    for (const Track& track : tracks_) moves[static_cast<size_t>(track.bone)] = true;
}

namespace {

/// Returns the keys before and after a time, and how far the time is between them: 0 to 1, with a smooth start and end.
template <class Key, class At>
std::tuple<const Key*, const Key*, float> Around(const std::vector<Key>& keys, float time, At at) {
    // Needs at least one key, and keys sorted by time. The pointers refer to the caller's vector.
    size_t after = 0;
    while (after < keys.size() && at(keys[after]) <= time) after++;
    // Before the first key and from the last one on, that key holds. A loop is not blended from
    // its last key to its first, so the two should match for a smooth round.
    if (after == 0 || after == keys.size()) {
        const Key* end = &keys[after ? after - 1 : 0];
        return {end, end, 0};
    }
    // The two times differ here, since the first is at most `time` and the second is above it.
    // With keys at 0 and 0.5, a time of 0.125 gives 0.25, smoothed to 0.15625.
    float part = InverseLerp(at(keys[after - 1]), at(keys[after]), time);
    return {&keys[after - 1], &keys[after], part * part * (3 - 2 * part)};
}

} // namespace

Pose Clip::Sample(float time) const {
    auto within = [&](float t) { return loop ? Repeat(t, 1) : Clamp01(t); };
    Pose pose;
    for (const Track& track : tracks_) {
        if (track.keys.empty()) continue;
        // The shift is added before wrapping, so in a loop the mirrored side at 0.75 reads the
        // keys at 0.25.
        auto [from, to, part] = Around(track.keys, within(time + track.shift), [](auto& key) { return key.first; });
        pose.turns[static_cast<size_t>(track.bone)] = from == to ? from->second : Slerp(from->second, to->second, part);
        pose.weights[static_cast<size_t>(track.bone)] = 1;
    }
    if (!hips.empty()) {
        auto [from, to, part] = Around(hips, within(time), [](auto& key) { return key.at; });
        pose.hips = Lerp(Vector3{from->x, from->y, from->z}, {to->x, to->y, to->z}, part);
    }
    return pose;
}

// --- reading ---

bool Condition::Holds(float present) const {
    // Exact comparison suits whole numbers and switches, which are stored as floats. A sign other
    // than the first three means greater.
    return compare == '!'   ? present == 0
           : compare == '=' ? present == value
           : compare == '<' ? present < value
                            : present > value;
}

void CustomField<Condition>::Read(const Json& json, Condition& value, JsonReader& reader) {
    std::string_view text = Trim(json.AsText());
    // The first sign splits the text: "Speed > 0.5" gives `Speed`, `>` and 0.5. A form such as
    // ">=" is an error, because "= 0.5" is left where the number belongs.
    size_t sign = text.find_first_of("=<>");
    if (sign != std::string_view::npos) {
        auto number = ParseFloat(Trim(text.substr(sign + 1)));
        if (!number) reader.Fail(json, Format("{0} must compare with a number", json.Dump()));
        value = {std::string(Trim(text.substr(0, sign))), text[sign], *number};
    } else if (text.starts_with('!')) {
        value = {std::string(text.substr(1)), '!'};
    } else {
        value = {std::string(text), '>'};
    }
    if (value.parameter.empty()) reader.Fail(json, "write a condition as \"Jump\", \"!Grounded\" or \"Speed > 0.5\"");
}

Json CustomField<Condition>::Write(const Condition& value) {
    // A condition read from a bare name is written in the long form with `>`.
    return value.compare == '!' ? "!" + value.parameter
                                : Format("{0} {1} {2}", value.parameter, value.compare, value.value);
}

void CustomField<BehaviourList>::Read(const Json& json, BehaviourList& value, JsonReader& reader) {
    value.list.clear();
    for (auto& [name, fields] : json.Entries()) {
        JsonReader::Place place(reader, name);
        const StateBehaviourType* type = StateBehaviourType::Find(name);
        if (!type)
            reader.Fail(fields, Format("there is no state behaviour \"{0}\"{1}", name,
                                       DidYouMean(name, StateBehaviourType::Names())));
        MakeBehaviour(*type, fields, reader); // made only to report errors now
        // Keeps the fields rather than the behaviour, as each animator makes its own instances
        // from them.
        value.list.emplace_back(type, fields);
    }
}

Json CustomField<BehaviourList>::Write(const BehaviourList& value) {
    Json json = Json::Object();
    for (auto& [type, fields] : value.list) json.Set(type->name, fields);
    return json;
}

std::unique_ptr<StateBehaviour> MakeBehaviour(const StateBehaviourType& type, const Json& fields, JsonReader& reader) {
    auto behaviour = type.make();
    // The field table belongs to the actual class, so its members must be found from the start of
    // the whole object. Casting to void* gives that address even if the base lies elsewhere in it.
    void* address = dynamic_cast<void*>(behaviour.get());
    for (auto& [name, content] : fields.Entries()) reader.ReadMember(name, content, address, type.fields());
    return behaviour;
}

void CustomField<ParameterList>::Read(const Json& json, ParameterList& value, JsonReader& reader) {
    value.list.clear();
    for (auto& [name, start] : json.Entries()) {
        // The kind of the start value decides the type: 1 makes an Int, 1.0 a Float, true a Bool,
        // and only the text "trigger" leaves a Trigger. All are held as floats, which are exact
        // for whole numbers up to 16777216.
        AnimatorParameter parameter{name, Animator::Hash(name), ParameterType::Trigger, 0};
        if (start.Kind() == Json::Type::Bool)
            parameter = {name, parameter.id, ParameterType::Bool, start.AsBool() ? 1.f : 0.f};
        else if (start.Kind() == Json::Type::Int)
            parameter = {name, parameter.id, ParameterType::Int, static_cast<float>(start.AsInt())};
        else if (start.Kind() == Json::Type::Float)
            parameter = {name, parameter.id, ParameterType::Float, static_cast<float>(start.AsDouble())};
        else if (start.AsText() != "trigger")
            reader.Fail(start, Format("the parameter {0} needs a number, true, false or \"trigger\"", name));
        value.list.push_back(parameter);
    }
}

Json CustomField<ParameterList>::Write(const ParameterList& value) {
    Json json = Json::Object();
    for (auto& p : value.list)
        json.Set(p.name, p.type == ParameterType::Trigger ? Json("trigger")
                         : p.type == ParameterType::Bool  ? Json(p.value != 0)
                         : p.type == ParameterType::Int   ? Json(static_cast<int>(p.value))
                                                          : Json(p.value));
    return json;
}

namespace {

/// Turns the names in a controller into pointers and indices.
struct Linker {
    AnimatorController& controller;
    std::string file;

    // The index also fits `Run::values`, which is filled in the order of this list.
    size_t Parameter(const std::string& place, const std::string& name) const {
        auto& list = controller.parameters.list;
        for (size_t i = 0; i < list.size(); i++)
            if (list[i].name == name) return i;
        throw DataError(Format("{0}: {1}: there is no parameter \"{2}\"", file, place, name));
    }
    const Clip* FindClip(const std::string& place, const std::string& name) const {
        auto found = controller.loaded.find(name);
        if (found == controller.loaded.end())
            throw DataError(Format("{0}: {1}: there is no clip \"{2}\"", file, place, name));
        // Points into this controller's own clips, so a linked controller must not be copied and
        // used after the original is gone.
        return &found->second;
    }
    void State(const std::string& place, const AnimatorLayer& layer, const std::string& name) const {
        if (!layer.states.contains(name))
            throw DataError(Format("{0}: {1}: there is no state \"{2}\"", file, place, name));
    }
    void Link(const std::string& place, const AnimatorLayer& layer, std::vector<Transition>& transitions) const {
        for (Transition& transition : transitions) {
            State(place, layer, transition.to);
            for (auto& name : transition.except) State(place, layer, name);
            for (Condition& condition : transition.when) condition.index = Parameter(place, condition.parameter);
        }
    }
    void Link() const {
        // Prepares all loaded clips, including those that no state uses.
        for (auto& [name, clip] : controller.loaded) clip.Prepare(controller.moves);
        // Counts on across all layers. `Animator::Running` creates the behaviours in this same
        // order, so a change here must be made there too.
        size_t behaviours = 0;
        for (AnimatorLayer& layer : controller.layers) {
            State(layer.name, layer, layer.start);
            Link(layer.name, layer, layer.any);
            for (auto& [name, state] : layer.states) {
                std::string place = layer.name + "." + name;
                state.name = name;
                state.id = Animator::Hash(name);
                state.path = Animator::Hash(place);
                Link(place, layer, state.next);
                // `clip` is the short form for a mix of one clip and replaces a `blend` given
                // beside it.
                if (!state.clip.empty()) state.blend = {{state.clip, {}}};
                for (auto& blend : state.blend) blend.found = FindClip(place, blend.clip);
                // Appends, so a controller must be linked only once.
                for (auto& parameter : state.by) state.byIndex.push_back(Parameter(place, parameter));
                if (!state.speedBy.empty()) state.speedIndex = Parameter(place, state.speedBy);
                state.firstBehaviour = behaviours;
                behaviours += state.behaviours.list.size();
            }
        }
    }
};

} // namespace

std::shared_ptr<const AnimatorController> AnimatorController::Load(Resources& resources, const std::string& name) {
    std::string path = "animators/" + name;
    auto controller = std::make_shared<AnimatorController>(resources.Load<AnimatorController>(path));
    if (!controller->use.empty()) {
        // With `use`, the other controller supplies everything except the clips, whose name is put
        // aside because the assignment overwrites it. A `use` in that other controller is not
        // followed.
        std::string clips = std::exchange(controller->clips, {});
        *controller = resources.Load<AnimatorController>("animators/" + controller->use);
        controller->clips = clips;
    }
    if (!controller->clips.empty())
        controller->loaded = resources.Load<std::map<std::string, Clip>>("animators/clips/" + controller->clips);
    // Comes last, because the pointers it stores would not survive replacing the controller or its
    // clips. Errors name the file that was asked for, even if the states come from the one in
    // `use`.
    Linker{*controller, Resources::FileOf(path)}.Link();
    return controller;
}
