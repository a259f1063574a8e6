/*
 * Plays state machines loaded from animator files and turns their clips into bone rotations. An
 * `Animator` builds its `Run` at the first use, with the parameter values, layers and behaviours
 * that belong to one controller. In each frame `Animators` updates the active animators: each
 * layer looks for a transition, advances its states and tells their behaviours, then the layers'
 * poses are combined on the bones, and last the clip events go to the object's components.
 * Behaviours and event receivers may change the controller at any of these points, so an update
 * holds on to the `Run` it began with.
 */
#include "engine/animation/animator.h"

#include "engine/animation/animator_data.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/log/log.h"

REGISTER_COMPONENT(Animator)

namespace {

// A static inside a function is created at the first call, so static initialisers in other source
// files can register types whatever their order.
std::vector<StateBehaviourType>& Types() {
    static std::vector<StateBehaviourType> types;
    return types;
}

/// The names that were hashed, for messages.
std::unordered_map<int, std::string>& HashedNames() {
    static std::unordered_map<int, std::string> names;
    return names;
}

// A state as one layer plays it. `fresh` lasts until the time first moves in a state with clips,
// and lets an event right at the starting point count.
struct Playing {
    const AnimatorState* state = nullptr;
    float time = 0; // in lengths of the clip
    Vector2 at;     // the values of the parameters in `by`
    bool fresh = true;
};

struct Layer {
    // Points into the controller, which `Run::controller` keeps alive.
    const AnimatorLayer* data;
    float weight;
    Playing current, next; // `next` is set during a transition
    float progress = 0, duration = 0;
};

} // namespace

// The pointer refers to an entry of the vector, so it stays valid only until another type is
// registered.
const StateBehaviourType* StateBehaviourType::Find(std::string_view name) {
    for (auto& type : Types())
        if (type.name == name) return &type;
    return nullptr;
}

std::vector<std::string_view> StateBehaviourType::Names() {
    std::vector<std::string_view> names;
    for (auto& type : Types()) names.push_back(type.name);
    return names;
}

int StateBehaviourType::Register(StateBehaviourType type) {
    if (Find(type.name)) throw std::logic_error(Format("Two state behaviours are called {0}", type.name));
    Types().push_back(type);
    // The macro needs some value to initialise its static constant. The number itself has no use
    // there.
    return static_cast<int>(Types().size());
}

// All that is discarded when the controller changes. `values` runs parallel to the controller's
// parameter list, and `behaviours` is one flat list for all layers, in which each state finds its
// own from `firstBehaviour` on.
struct Animator::Run {
    std::shared_ptr<const AnimatorController> controller;
    std::vector<float> values;
    std::vector<Layer> layers;
    std::vector<std::unique_ptr<StateBehaviour>> behaviours;
    std::set<int> missing;              // parameters that were requested but do not exist
    mutable std::vector<float> blended; // the result of `Weights`, kept to reuse its memory

    // These functions call behaviours. A behaviour may set another controller, which replaces the animator's `run_`.
    using Hook = void (StateBehaviour::*)(Animator&, const AnimatorStateInfo&, int layer);
    void Tell(Animator& animator, size_t layer, const Playing& playing, Hook hook) const;
    Playing Begin(const Animator& animator, const Layer& layer, const std::string& name) const;
    void BeginTransition(Animator& animator, size_t layer);
    void UpdateLayer(Animator& animator, size_t layer, float seconds, std::vector<const ClipEvent*>& events);

    /// Returns the values of the parameters that mix the state's clips.
    Vector2 PlaceOf(const AnimatorState& state) const {
        // A missing parameter counts as 0, so clips mixed by one parameter lie along the x axis.
        return {state.byIndex.empty() ? 0 : values[state.byIndex[0]],
                state.byIndex.size() < 2 ? 0 : values[state.byIndex[1]]};
    }

    /// Returns the weight of each clip in the mix: the nearer to the parameters, the higher. Valid until the next call.
    const std::vector<float>& Weights(const Playing& playing) const {
        // Each clip starts with 1 and is lowered by how far the parameters lie on the way from it
        // to each other clip. With clips at 0 and 1 and a parameter of 0.25, the weights are 0.75
        // and 0.25. With a third clip at 2, that one gets 0.
        const AnimatorState& state = *playing.state;
        std::vector<float>& weights = blended;
        weights.assign(state.blend.size(), 1);
        if (weights.size() < 2) return weights;
        float sum = 0;
        for (size_t i = 0; i < weights.size(); i++) {
            for (size_t j = 0; j < weights.size(); j++) {
                Vector2 way = state.blend[j].at - state.blend[i].at, off = playing.at - state.blend[i].at;
                if (i != j)
                    weights[i] = std::min(
                        weights[i], Clamp01(1 - (off.x * way.x + off.y * way.y) / std::max(way.SqrMagnitude(), 1e-6f)));
            }
            sum += weights[i];
        }
        // The sum is not zero here: the clip nearest to the parameters is at most halfway to any
        // other and so keeps at least 0.5.
        for (float& weight : weights) weight /= sum;
        return weights;
    }

    float Length(const Playing& playing) const {
        const AnimatorState& state = *playing.state;
        // A length given in the state wins, and a state without clips or length counts as 1
        // second. Otherwise the clips' lengths are averaged by weight: 1 and 2 seconds at 0.75 and
        // 0.25 give 1.25.
        if (state.length || state.blend.empty()) return state.length.value_or(1);
        float length = 0;
        auto& weights = Weights(playing);
        for (size_t i = 0; i < weights.size(); i++) length += weights[i] * state.blend[i].found->length;
        return length;
    }

    AnimatorStateInfo Info(const Playing& playing) const {
        const AnimatorState& state = *playing.state;
        return {state.id,        state.path,  playing.time,
                Length(playing), state.speed, !state.blend.empty() && state.blend[0].found->loop};
    }

    /// Advances the time, backwards if the speed is negative, and collects the events that it passes.
    void Advance(Playing& playing, float seconds, std::vector<const ClipEvent*>& events) const {
        const AnimatorState& state = *playing.state;
        float speed = state.speed * (state.speedIndex ? values[*state.speedIndex] : 1);
        // Time counts in clip lengths: half a second at speed 1 in a clip of 2 seconds adds 0.25.
        // The lower limit keeps a length of 0 from dividing by zero.
        float before = playing.time, after = playing.time += seconds * speed / std::max(Length(playing), 1e-3f);
        // `fresh` stays set here, so `Refresh`, which passes 0 seconds, does not use up an event
        // at the very start.
        if (before == after || state.blend.empty()) return;
        auto& weights = Weights(playing);
        // Only the clip with the highest weight raises events, so mixed clips that share an event
        // do not raise it together.
        const Clip& clip = *state.blend[std::ranges::max_element(weights) - weights.begin()].found;
        float low = std::min(before, after), high = std::max(before, after);
        for (const ClipEvent& event : clip.events) {
            // Going from 1.2 to 1.4 with an event at 0.3, the round is floor(1.1) = 1 and the
            // event was due at 1.3, so it is raised. An event is raised at most once per update,
            // even if several rounds pass.
            float round = clip.loop ? std::floor(high - event.at) : 0;
            float at = round + event.at; // when the event was last due
            // The lower end is left out, because an event exactly there was already raised by the
            // update that ended on it. Only a fresh state has no such update before it.
            if (at <= high && (at > low || (at == low && playing.fresh))) events.push_back(&event);
        }
        playing.fresh = false;
    }

    /// Finds the first transition that may begin, and resets its triggers.
    const Transition* Find(const Layer& layer) {
        const AnimatorState& state = *layer.current.state;
        // Transitions from any state come before the state's own. They never lead back into the
        // current state, and `except` lists further states they do not leave.
        for (const Transition& transition : layer.data->any) {
            if (!Holds(transition, layer.current)) continue;
            bool leaves = transition.to != state.name &&
                          std::ranges::find(transition.except, state.name) == transition.except.end();
            if (leaves) return Take(transition);
        }
        return FindNext(layer.current);
    }
    /// Like `Find`, but only with the state's own transitions.
    const Transition* FindNext(const Playing& playing) {
        for (const Transition& transition : playing.state->next)
            if (Holds(transition, playing)) return Take(transition);
        return nullptr;
    }
    bool Holds(const Transition& transition, const Playing& playing) const {
        // `after` is in clip lengths and compares with the total time, so in a loop 0.9 holds from
        // 0.9 onwards, not just near the end of each round. Without conditions the transition
        // always holds.
        return (!transition.after || playing.time >= *transition.after) &&
               std::ranges::all_of(transition.when, [&](auto& c) { return c.Holds(values[c.index]); });
    }
    const Transition* Take(const Transition& transition) {
        // A trigger stays set until a transition uses it or it is reset. The layers share the
        // values, so a trigger used by one layer is gone for the layers after it.
        for (const Condition& condition : transition.when)
            if (controller->parameters.list[condition.index].type == ParameterType::Trigger)
                values[condition.index] = 0;
        return &transition;
    }

    Pose PoseOf(const Playing& playing) const {
        const AnimatorState& state = *playing.state;
        auto& weights = Weights(playing);
        Pose pose;
        float sum = 0;
        for (size_t i = 0; i < weights.size(); i++) {
            if (weights[i] <= 0) continue;
            sum += weights[i];
            Pose sample = state.blend[i].found->Sample(playing.time);
            // Mixing one clip after another needs its share of the sum so far. Weights of 0.5, 0.3
            // and 0.2 blend the second clip by 0.3 / 0.8 = 0.375 and the third by 0.2. The first
            // clip is taken whole.
            if (sum == weights[i]) pose = sample;
            else pose.Blend(sample, weights[i] / sum);
        }
        return pose;
    }
};

// The bones as they were before the first pose. Clips hold turns relative to `rest` and hip
// offsets relative to `hips`.
struct Animator::Skeleton {
    std::array<Ref<Transform>, BoneCount> bones;
    std::array<Quaternion, BoneCount> rest;
    Vector3 hips;
};

// Defined here because the header only declares `Skeleton`, and a unique_ptr needs the complete
// type to delete it.
Animator::Animator() = default;
Animator::~Animator() = default;

int Animator::Hash(std::string_view name) {
    uint32_t hash = 2166136261u;
    // The 32-bit FNV-1a hash. Unsigned arithmetic wraps on overflow, and the cast to unsigned char
    // gives the same id whether or not the platform's char is signed.
    for (char c : name) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    int id = static_cast<int>(hash);
    HashedNames().emplace(id, name);
    return id;
}

void Animator::Controller(std::string name) {
    controller_ = std::move(name);
    // The next use builds a new `Run`. The skeleton is kept on purpose: read again now, the bones
    // would give the current pose as their rest.
    run_.reset();
}

Animator::Run& Animator::Running() const {
    if (run_) return *run_;
    auto run = std::make_shared<Run>();
    run->controller =
        controller_.empty() ? std::make_shared<const AnimatorController>() : GetEngine().animators.Load(controller_);
    for (auto& parameter : run->controller->parameters.list) run->values.push_back(parameter.value);
    JsonReader reader(controller_);
    for (const AnimatorLayer& layer : run->controller->layers) {
        run->layers.push_back({&layer, layer.weight, {}, {}});
        // Must go through layers, states and behaviours in the same order as the linker that
        // counted `firstBehaviour`, or states would call each other's behaviours.
        for (auto& [name, state] : layer.states)
            for (auto& [type, fields] : state.behaviours.list)
                run->behaviours.push_back(MakeBehaviour(*type, fields, reader));
    }
    // Set only when all is built, so an error above leaves no half-made `Run` behind.
    run_ = run;
    return *run_;
}

const std::vector<std::unique_ptr<StateBehaviour>>& Animator::Behaviours() const { return Running().behaviours; }

// --- parameters and layers ---

std::span<const AnimatorParameter> Animator::Parameters() const { return Running().controller->parameters.list; }

float Animator::Get(int id) const {
    // `Parameters` also starts the animator, so `run_` is set from here on. An unknown id reads as
    // 0 without a warning.
    auto parameters = Parameters();
    for (size_t i = 0; i < parameters.size(); i++)
        if (parameters[i].id == id) return run_->values[i];
    return 0;
}

void Animator::Set(int id, float value) {
    auto parameters = Parameters();
    for (size_t i = 0; i < parameters.size(); i++)
        if (parameters[i].id == id) {
            run_->values[i] = value;
            return;
        }
    // Warns once per id until the controller changes.
    if (run_->missing.insert(id).second)
        Log::Warning("[Animator] \"{0}\" on {1} has no parameter \"{2}\"", controller_, GetObject().Path(),
                     HashedNames()[id]);
}

int Animator::LayerIndex(std::string_view name) const {
    auto& layers = Running().layers;
    for (size_t i = 0; i < layers.size(); i++)
        if (layers[i].data->name == name) return static_cast<int>(i);
    return -1;
}

// A layer of −1, as `LayerIndex` returns for an unknown name, becomes a huge index, and `at`
// throws.
float Animator::LayerWeight(int layer) const { return Running().layers.at(static_cast<size_t>(layer)).weight; }
void Animator::LayerWeight(int layer, float weight) { Running().layers.at(static_cast<size_t>(layer)).weight = weight; }

AnimatorStateInfo Animator::CurrentState(int layer) const {
    Layer& l = Running().layers.at(static_cast<size_t>(layer));
    // Before the first update no state is playing yet. The answer then describes the start state,
    // without entering it or telling its behaviours.
    return run_->Info(l.current.state ? l.current : run_->Begin(*this, l, l.data->start));
}

bool Animator::IsInTransition(int layer) const { return Running().layers.at(static_cast<size_t>(layer)).next.state; }

AnimatorStateInfo Animator::NextState(int layer) const {
    return IsInTransition(layer) ? run_->Info(run_->layers[static_cast<size_t>(layer)].next) : CurrentState(layer);
}

// --- every frame ---

void Animator::Run::Tell(Animator& animator, size_t layer, const Playing& playing, Hook hook) const {
    const AnimatorState& state = *playing.state;
    // Stops as soon as a behaviour has set another controller. From then on this `Run` reaches no
    // more behaviours.
    for (size_t i = 0; i < state.behaviours.list.size() && animator.run_.get() == this; i++)
        FrameLoop::Guarded([&] {
            (behaviours[state.firstBehaviour + i].get()->*hook)(animator, Info(playing), static_cast<int>(layer));
        });
}

Playing Animator::Run::Begin(const Animator& animator, const Layer& layer, const std::string& name) const {
    const AnimatorState& state = layer.data->states.at(name);
    // Spreads animators over the clip by their instance id: 3 starts at 0.854 and 4 at 0.472. The
    // same animator gets the same time whenever it enters the state.
    float time = state.anywhere ? Repeat(static_cast<float>(animator.InstanceId() % 1000) * 0.618f, 1) : 0;
    return {&state, time, PlaceOf(state)};
}

void Animator::Run::BeginTransition(Animator& animator, size_t index) {
    Layer& layer = layers[index];
    const Transition* transition = Find(layer);
    if (!transition) return;
    // The new state is entered now, while the old one gets its exit only when the transition is
    // over.
    layer.next = Begin(animator, layer, transition->to);
    Tell(animator, index, layer.next, &StateBehaviour::OnStateEnter);
    // A state without clips shows no pose. It only chooses the next state, which can begin now.
    bool isChoice = transition->time <= 0 && layer.next.state->blend.empty();
    // Only the choice's own transitions count here, and only one step is taken. If none holds, the
    // choice becomes the current state and the search goes on in the next update.
    if (const Transition* chosen = isChoice ? FindNext(layer.next) : nullptr) {
        // `layer.next` already holds the chosen state while the choice gets its exit.
        Tell(animator, index, std::exchange(layer.next, Begin(animator, layer, chosen->to)),
             &StateBehaviour::OnStateExit);
        Tell(animator, index, layer.next, &StateBehaviour::OnStateEnter);
        transition = chosen;
    }
    layer.duration = transition->time;
    layer.progress = 0;
}

void Animator::Run::UpdateLayer(Animator& animator, size_t index, float seconds,
                                std::vector<const ClipEvent*>& events) {
    Layer& layer = layers[index];
    if (!layer.current.state) {
        layer.current = Begin(animator, layer, layer.data->start);
        Tell(animator, index, layer.current, &StateBehaviour::OnStateEnter);
    }
    // A running transition is not interrupted: others are looked for only when it has ended.
    if (!layer.next.state) BeginTransition(animator, index);
    Playing& staying = layer.next.state ? layer.next : layer.current; // a state that fades out keeps its blend
    staying.at = PlaceOf(*staying.state);
    Advance(layer.current, seconds, events);
    if (layer.next.state) Advance(layer.next, seconds, events);
    Tell(animator, index, layer.current, &StateBehaviour::OnStateUpdate);
    if (!layer.next.state) return;
    Tell(animator, index, layer.next, &StateBehaviour::OnStateUpdate);
    layer.progress += seconds;
    // A transition of 0 seconds ends in the same update that begins it, even if `seconds` is 0,
    // because 0 < 0 is false.
    if (layer.progress < layer.duration) return;
    // Moves `next` into `current` and clears it before the exit is told, so the old state's
    // behaviours already see the new state as the current one.
    Playing left = std::exchange(layer.current, std::exchange(layer.next, {}));
    Tell(animator, index, left, &StateBehaviour::OnStateExit);
}

void Animator::Update(float seconds) {
    Running();
    std::shared_ptr<Run> run = run_; // a copy, as a behaviour may replace `run_`
    std::vector<const ClipEvent*> events;
    for (size_t i = 0; i < run->layers.size(); i++) run->UpdateLayer(*this, i, seconds, events);
    // After a change of controller, the old pose and the collected events are dropped.
    if (run != run_) return;
    ShowPose(*run);
    // Events come after the pose, so receivers find the bones where the event happens. `run` keeps
    // the events alive even if a receiver changes the controller.
    for (const ClipEvent* event : events) {
        bool heard = false;
        auto& components = GetObject().Components();
        // Counts by index, because a receiver may add components, which can invalidate iterators.
        for (size_t i = 0; i < components.size(); i++)
            if (auto* receiver =
                    components[i]->IsDestroyed() ? nullptr : dynamic_cast<IClipEventReceiver*>(components[i].get()))
                FrameLoop::Guarded([&] { heard = receiver->OnClipEvent(event->call, event->value) || heard; });
        if (!heard && run->missing.insert(Hash(event->call)).second)
            Log::Warning("[Animator] No component on {0} handles \"{1}\", which a clip of \"{2}\" calls",
                         GetObject().Path(), event->call, controller_);
    }
}

// Finds the bones by object name, the first match for each. This must happen before any pose is
// shown, since the rotations found now are kept as the rest.
Animator::Skeleton& Animator::Bones() const {
    if (skeleton_) return *skeleton_;
    skeleton_ = std::make_unique<Skeleton>();
    GetObject().Visit([this](const SceneObject& object) {
        auto bone = ParseEnum<EBone>(object.Name());
        size_t i = bone ? static_cast<size_t>(*bone) : 0;
        if (!bone || skeleton_->bones[i]) return;
        skeleton_->bones[i] = object.GetTransform();
        skeleton_->rest[i] = object.GetTransform().LocalRotation();
        if (*bone == EBone::Hips) skeleton_->hips = object.GetTransform().LocalPosition();
    });
    return *skeleton_;
}

Transform* Animator::Bone(EBone bone) const {
    auto i = static_cast<size_t>(bone);
    return i < BoneCount ? Bones().bones[i].Get() : nullptr;
}

void Animator::ShowPose(Run& run) {
    // A controller without clips leaves the bones alone.
    if (run.controller->loaded.empty()) return;
    Skeleton& skeleton = Bones();
    Pose pose;
    for (const Layer& layer : run.layers) {
        if (layer.weight <= 0) continue;
        Pose own = run.PoseOf(layer.current);
        // At 0.1 of 0.4 seconds, the next state counts for a quarter.
        if (layer.next.state)
            own.Blend(run.PoseOf(layer.next), Clamp01(layer.progress / std::max(layer.duration, 1e-3f)));
        pose.Cover(own, layer.weight);
    }
    // Bones that no clip of this controller moves keep the rotation that other code gave them.
    for (size_t i = 0; i < BoneCount; i++)
        if (Transform* bone = run.controller->moves[i] ? skeleton.bones[i].Get() : nullptr)
            bone->LocalRotation(skeleton.rest[i] * pose.turns[i]);
    // Relies on the hips being the first value of `EBone`.
    if (Transform* hips = skeleton.bones[0].Get()) hips->LocalPosition(skeleton.hips + pose.hips);
}

void Animator::OnEnabled() {
    // If this throws, the line below is not reached and the animator does not join the frame
    // updates.
    if (!controller_.empty()) GetEngine().animators.Load(controller_); // reports errors once, not in every frame
    GetEngine().animators.playing_.emplace_back(*this);
}

void Animator::OnDisabled() { std::erase(GetEngine().animators.playing_, this); }

// The subscription is the last member, so `playing_` exists before the loop can call `Update`.
Animators::Animators(FrameLoop& loop, Clock& clock, Resources& resources)
    : clock_(clock), resources_(resources), subscription_(loop.On(EPhase::Animation, [this] { Update(); })) {}

std::shared_ptr<const AnimatorController> Animators::Load(const std::string& name) {
    return resources_.Made<AnimatorController>("animators/" + name,
                                               [&] { return AnimatorController::Load(resources_, name); });
}

void Animators::Update() {
    float seconds = clock_.DeltaTime();
    // Goes through a copy, because behaviours may switch animators on or off, which changes
    // `playing_`. The check skips those switched off meanwhile, and those switched on start in the
    // next frame.
    for (auto& animator : std::vector(playing_))
        if (animator && animator->IsActive()) FrameLoop::Guarded([&] { animator->Update(seconds); });
}
