/*
 * Owns the scenes and their objects, and turns the phases of the frame loop into calls of
 * component hooks. Objects are built whole before `Wake` activates them; a component is then
 * created, enabled and linked, but started only in a later fixed or frame phase. Loading and
 * unloading wait as operations that `Advance` ends one after another. Destroyed objects and
 * components are queued until `RemoveDestroyed` calls their last hooks and deletes them. Hooks may
 * create, switch or destroy objects meanwhile, so loops that call them work on copies, indices or
 * a `Ref` that is checked first.
 */
#include "engine/scene/scenes.h"

#include "engine/data/resources.h"
#include "engine/data/text.h"
#include "engine/scene/scene_builder.h"
#include "engine/time/frame_loop.h"

namespace {

/// Components of the object or scene that is being created, which are active and wait for `OnLinked`.
thread_local std::vector<Ref<Component>>* waitingForLink = nullptr;

} // namespace

// Clears the entry instead of erasing it, because a hook may switch components off while `Run`
// goes through the same list by index. `Run` erases the cleared entries at its end.
template <class Hook>
void Scenes::Running<Hook>::Remove(Component& component) {
    for (auto& [hook, ref] : list)
        if (ref == &component) hook = nullptr;
}

template <class Hook>
void Scenes::Running<Hook>::Run(void (Hook::*method)()) {
    // The count is taken once, so components that a hook adds wait for the next run. Adding may
    // also move the list in memory, hence the index and the copied pointers.
    for (size_t i = 0, count = list.size(); i < count; i++) {
        Hook* hook = list[i].first;
        const Component* component = list[i].second.Get();
        if (!hook || !component) continue;
        // A component that has a start hook is passed over until `StartWaiting` has started it. If
        // it is made during the frame phase, for example, it misses the after-frame phase of that
        // frame.
        bool isStarted = !component->class_->has.started || component->stage_ == Component::Stage::Started;
        if (isStarted) FrameLoop::Guarded([&] { (hook->*method)(); });
    }
    std::erase_if(list, [](auto& entry) { return !entry.first || !entry.second; });
}

Scenes::Scenes(Engine& engine, FrameLoop& loop, Resources& resources) : engine_(engine), resources_(resources) {
    // This scene takes the objects that are kept alive, and is also the active one until another
    // is loaded. `Find` and `Loaded` leave it out, so the operations never unload it.
    kept_ = active_ = &MakeScene("");
    subscriptions_ += loop.On(EPhase::Loading, [this] { Advance(); });
    // Both this phase and the frame phase start waiting components first, so whichever comes next
    // after an activation does it, before the regular hooks run.
    subscriptions_ += loop.On(EPhase::Fixed, [this] {
        StartWaiting();
        fixed_.Run(&IFixedHook::Fixed);
    });
    subscriptions_ += loop.On(EPhase::Frame, [this] {
        StartWaiting();
        frame_.Run(&IFrameHook::Frame);
    });
    subscriptions_ += loop.On(EPhase::AfterFrame, [this] { afterFrame_.Run(&IAfterFrameHook::AfterFrame); });
    subscriptions_ += loop.On(EPhase::Destroy, [this] { RemoveDestroyed(); });
}

Scenes::~Scenes() { Clear(); }

void Scenes::Clear() {
    do { // repeated, as hooks may create objects while others are destroyed
        // Includes the scene of kept objects. The scenes themselves stay in the list; only their
        // objects go.
        for (auto& scene : scenes_)
            for (SceneObject* root : std::vector(scene->roots_)) root->Destroy();
        RemoveDestroyed();
    } while (std::ranges::any_of(scenes_, [](auto& scene) { return !scene->roots_.empty(); }));
}

// --- loading ---

std::shared_ptr<SceneOperation> Scenes::LoadAsync(std::string_view name, LoadMode mode) {
    std::string path = "scenes/" + std::string(name);
    // Checked here so that a wrong name fails in the caller, not frames later inside `Advance`.
    if (!resources_.Has(path)) throw DataError(Format("There is no scene \"{0}\"", name));
    auto operation = std::make_shared<SceneOperation>();
    // Runs from `Advance`, possibly many frames later, so it holds its own copy of the name.
    operation->activate_ = [this, mode, path, name = std::string(name)] {
        // Loaded before anything is unloaded: if this throws, the old scenes are still there.
        auto json = resources_.Load(path);
        // `Loaded` returns a new vector, so `Unload` can erase from `scenes_` during this loop.
        if (mode == LoadMode::Single)
            for (Scene* scene : Loaded()) Unload(*scene);
        Scene& scene = MakeScene(name);
        // An additive scene becomes active only if no other loaded scene is.
        if (mode == LoadMode::Single || active_ == kept_) active_ = &scene;

        std::vector<SceneObject*> roots = SceneBuilder(*this, scene).BuildScene(*json, Resources::FileOf(path));
        std::vector<Ref<Component>> linking;
        // Collects the new components of all roots, so that none is linked before every root is
        // awake and the `BeforeLinked` callbacks have run.
        auto* outer = std::exchange(waitingForLink, &linking);
        for (SceneObject* root : roots) Wake(*root, false);
        waitingForLink = outer;
        beforeLinked_.Notify(scene);
        // An earlier hook or callback may have destroyed a component in the list, which leaves its
        // reference empty.
        for (auto& component : linking)
            if (component) FrameLoop::Guarded([&] { component->OnLinked(); });
        loaded_.Notify(scene);
    };
    operations_.push_back(operation);
    return operation;
}

std::shared_ptr<SceneOperation> Scenes::UnloadAsync(std::vector<std::string> names) {
    for (const std::string& name : names)
        if (!Find(name)) throw std::logic_error(Format("The scene \"{0}\" is not loaded", name));
    auto operation = std::make_shared<SceneOperation>();
    operation->activate_ = [this, names = std::move(names)] {
        // Looks each scene up again, as it may have been unloaded since the call.
        for (const std::string& name : names)
            if (Scene* scene = Find(name)) Unload(*scene);
    };
    operations_.push_back(operation);
    return operation;
}

void Scenes::Advance() {
    // Operations end in the order in which they began. An operation that is held back also delays the next ones.
    while (!operations_.empty()) {
        // A copy of the shared pointer, which keeps the operation alive after it is erased from
        // the queue.
        auto operation = operations_.front();
        // The first visit only raises the progress, so activation comes one loading phase later at
        // the earliest. With A and B queued, the first phase brings A to 0.9, the second ends A
        // and brings B to 0.9, and the third ends B.
        if (operation->progress_ < 0.9f) {
            operation->progress_ = 0.9f;
            return;
        }
        if (!operation->allowActivation_) return;
        operations_.erase(operations_.begin());
        FrameLoop::Guarded(operation->activate_);
        // Set before the callbacks, so that they already see the operation as done.
        operation->progress_ = 1;
        operation->done_.Notify();
    }
}

void Scenes::Unload(Scene& scene) {
    unloading_.Notify(scene);
    while (!scene.roots_.empty()) { // repeated, as hooks may create objects while others are destroyed
        for (SceneObject* root : std::vector(scene.roots_)) root->Destroy();
        RemoveDestroyed();
    }
    // Must happen before the scene is deleted in the next line, or `active_` would dangle. The
    // caller's reference is invalid after that.
    if (active_ == &scene) active_ = kept_;
    std::erase_if(scenes_, [&](auto& s) { return s.get() == &scene; });
}

Scene* Scenes::Find(std::string_view name) const {
    for (auto& scene : scenes_)
        if (scene.get() != kept_ && scene->name_ == name) return scene.get();
    return nullptr;
}

std::vector<Scene*> Scenes::Loaded() const {
    std::vector<Scene*> loaded;
    for (auto& scene : scenes_)
        if (scene.get() != kept_) loaded.push_back(scene.get());
    return loaded;
}

Scene& Scenes::MakeScene(std::string name) {
    // The constructor of `Scene` is private, so `make_unique` cannot call it. References to scenes
    // stay valid while the vector grows, as it holds only pointers.
    return *scenes_.emplace_back(std::unique_ptr<Scene>(new Scene(*this, std::move(name))));
}

// --- objects ---

SceneObject& Scenes::MakeObject(std::string_view name, Scene& scene, SceneObject* parent) {
    auto& named = NamesakesOf(name);
    // With a parent, the parent's scene wins over the argument. The object refers to its map entry
    // for the name, which rehashing does not move.
    std::unique_ptr<SceneObject> made(new SceneObject(named, parent ? *parent->scene_ : scene));
    SceneObject& object = *made;
    // The index in `objects_`, which lets `RemoveDestroyed` take the object out without a search.
    // It has to be updated whenever the object changes its slot.
    object.place_ = objects_.size();
    objects_.push_back(std::move(made));
    named.second.push_back(&object);
    object.parent_ = parent;
    (parent ? parent->children_ : scene.roots_).push_back(&object);
    object.transform_->Moved();
    if (parent) parent->ChildrenChanged();
    return object;
}

SceneObject::Namesakes& Scenes::NamesakesOf(std::string_view name) {
    // Looks up by view and makes a string only for a name that is new.
    auto known = byName_.find(name);
    return known == byName_.end() ? *byName_.try_emplace(std::string(name)).first : *known;
}

void Scenes::ForgetName(SceneObject& object) {
    // Fills the gap with the last entry, so the order changes: removing a from [a, b, c] leaves
    // [c, b]. The object must be in the list, as the result of the search is written to unchecked.
    auto& all = object.named_->second;
    // Searches from the end, as the newest object is usually destroyed first.
    *std::ranges::find(all.rbegin(), all.rend(), &object) = all.back();
    all.pop_back();
}

SceneObject& Scenes::Create(std::string name, SceneObject* parent) {
    SceneObject& object = MakeObject(name, *active_, parent);
    if (parent) object.layer_ = parent->layer_;
    Wake(object, true);
    return object;
}

SceneObject& Scenes::Instantiate(std::string_view name, const Placement& placement) {
    SceneObject& object = SceneBuilder(*this, *active_).BuildTemplate(name, placement.parent);
    // Place and services are set before `Wake`, so that the first hooks already find them.
    if (placement.position) object.GetTransform().Position(*placement.position);
    if (placement.rotation) object.GetTransform().Rotation(*placement.rotation);
    if (placement.prepare) placement.prepare(object);
    Wake(object, true);
    return object;
}

void Scenes::KeepAlive(SceneObject& object) {
    object.Detach();
    object.parent_ = nullptr;
    kept_->roots_.push_back(&object);
    // The whole subtree changes its scene, not just the root.
    object.Visit([this](SceneObject& o) { o.scene_ = kept_; });
    object.UpdateActive();
}

SceneObject* Scenes::FindObject(std::string_view nameOrPath, bool includeInactive) const {
    // If several objects fit, returns the first one in the order of the scenes, parents first.
    auto place = [this](const SceneObject& object) {
        // Builds a sort key from the scene's index and the sibling indices down to the object,
        // such as {1, 0, 2}. Vectors compare element by element and a prefix is smaller, so {1,
        // 0}, its parent, comes before it and {1, 1} after it.
        std::vector<ptrdiff_t> place;
        for (const SceneObject* at = &object; at; at = at->parent_) place.push_back(at->SiblingIndex());
        place.push_back(std::ranges::find(scenes_, object.scene_, &std::unique_ptr<Scene>::get) - scenes_.begin());
        std::ranges::reverse(place);
        return place;
    };
    size_t slash = nameOrPath.rfind('/');
    bool isPath = slash != std::string_view::npos;
    SceneObject* first = nullptr;
    // Only objects with the last part of the path as their name are candidates: for
    // "Canvas/Menu/Play" these are the ones named "Play", whose full paths are then compared.
    for (SceneObject* object : Named(isPath ? nameOrPath.substr(slash + 1) : nameOrPath)) {
        bool fits = !object->IsDestroyed() && (includeInactive || object->ActiveInHierarchy()) &&
                    (!isPath || object->Path() == nameOrPath);
        // The keys are needed only from the second match on, so a unique name costs no sorting.
        if (fits && (!first || place(*object) < place(*first))) first = object;
    }
    return first;
}

std::span<SceneObject* const> Scenes::Named(std::string_view name) const {
    auto named = byName_.find(name);
    // The span points into the live list, so creating or destroying an object of this name can
    // invalidate it.
    return named == byName_.end() ? std::span<SceneObject* const>() : named->second;
}

// --- hooks ---

void Scenes::Wake(SceneObject& root, bool link) {
    root.building_ = false;
    // `LoadAsync` passes false because it collects several roots in a list of its own and links
    // them together.
    if (!link) return root.UpdateActive();
    std::vector<Ref<Component>> linking;
    // Each call has its own list, so an object that a hook creates in between is linked before its
    // own creation returns, not together with the outer one.
    auto* outer = std::exchange(waitingForLink, &linking);
    root.UpdateActive();
    waitingForLink = outer;
    for (auto& component : linking)
        if (component) FrameLoop::Guarded([&] { component->OnLinked(); });
}

void Scenes::Activate(Component& component) {
    if (component.IsDestroyed()) return;
    const Component::Hooks& has = component.class_->has;
    if (component.stage_ == Component::Stage::Made) {
        component.stage_ = Component::Stage::Created;
        if (has.created) FrameLoop::Guarded([&] { component.OnCreated(); });
    }
    // Checked after `OnCreated`, which may have destroyed the component or switched it off. A
    // disabled component is therefore created, but not enabled.
    if (!component.enabled_ || component.active_ || component.IsDestroyed()) return;
    component.active_ = true;
    // Joins the lists before `OnEnabled`, so that `Deactivate` finds the entries if that hook
    // switches the component off.
    if (has.frames) {
        frame_.Add(component);
        afterFrame_.Add(component);
        fixed_.Add(component);
    }
    if (has.enabled) FrameLoop::Guarded([&] { component.OnEnabled(); });
    bool isNew = component.stage_ == Component::Stage::Created;
    if (isNew) component.stage_ = Component::Stage::Linked;
    // A component that was switched off before it started waits again.
    if (has.started && component.stage_ == Component::Stage::Linked) starting_.emplace_back(component);
    // Linking happens only at the first activation, unlike `OnEnabled`, which follows each one.
    if (!isNew || !has.linked) return;
    if (waitingForLink) waitingForLink->emplace_back(component);
    else FrameLoop::Guarded([&] { component.OnLinked(); });
}

void Scenes::Deactivate(Component& component) {
    if (!component.active_) return;
    // Cleared before the hook, so a nested call returns early and each activation is disabled
    // once.
    component.active_ = false;
    if (component.class_->has.frames && !component.IsDestroyed()) { // the lists drop destroyed components by themselves
        frame_.Remove(component);
        afterFrame_.Remove(component);
        fixed_.Remove(component);
    }
    if (component.class_->has.disabled) FrameLoop::Guarded([&] { component.OnDisabled(); });
}

void Scenes::StartWaiting() {
    // Components that become active during these hooks go into the fresh list and wait for the
    // next call.
    auto starting = std::exchange(starting_, {});
    for (auto& component : starting) {
        // A component that was switched off waits again when it comes back, so it may be listed twice.
        if (!component || !component->active_ || component->stage_ == Component::Stage::Started) continue;
        component->stage_ = Component::Stage::Started;
        FrameLoop::Guarded([&] { component->OnStarted(); });
    }
}

void Scenes::RemoveDestroyed() {
    // Hooks may destroy more objects.
    auto end = [this](Component& component) {
        // Disabling comes before destroying. A component that was never created, as its object was
        // never active, gets neither hook.
        Deactivate(component);
        if (component.stage_ == Component::Stage::Made || !component.class_->has.destroyed) return;
        FrameLoop::Guarded([&] { component.OnDestroyed(); });
    };
    // Repeats until both queues are empty, because the hooks below can fill them again.
    while (!destroyed_.empty() || !destroyedComponents_.empty()) {
        for (Component* component : std::exchange(destroyedComponents_, {})) {
            SceneObject& object = component->GetObject();
            if (object.IsDestroyed()) continue; // deleted below, together with its object
            end(*component);
            std::erase_if(object.components_, [&](auto& c) { return c.get() == component; });
        }
        // Calls the hooks of all objects before it destroys the first one, because hooks may need other objects, and
        // services of their container.
        auto roots = std::exchange(destroyed_, {});
        std::vector<SceneObject*> all; // parents first
        auto collect = [&](auto& self, SceneObject& object) {
            // An object may be reached twice, by itself and through a destroyed parent, but must
            // be deleted only once.
            if (std::exchange(object.isGoing_, true)) return;
            all.push_back(&object);
            for (SceneObject* child : object.children_) self(self, *child);
        };
        for (SceneObject* root : roots) collect(collect, *root);
        for (SceneObject* object : all) {
            object->activeInHierarchy_ = false;
            // Loops by index and reads the size anew, as a hook may add components to this object.
            // These are inactive and uncreated, so no hooks run for them.
            for (size_t i = 0; i < object->components_.size(); i++) end(*object->components_[i]);
        }
        // A hook may have destroyed an object that is already on its way out. Left in the queue,
        // its pointer would dangle in the next round.
        std::erase_if(destroyed_, [&](SceneObject* object) { return object->isGoing_; });
        for (SceneObject* root : roots) root->Detach();
        for (auto at = all.rbegin(); at != all.rend(); ++at) {
            ForgetName(**at);
            // Moves the last object into the free slot and corrects its index: of five objects,
            // removing place 1 puts the one from place 4 there. If the removed object was the
            // last, the slot is empty and nothing is corrected. The object itself is deleted at
            // the end of the iteration, when the list is consistent again.
            auto gone = std::exchange(objects_[(*at)->place_], nullptr);
            std::swap(objects_[gone->place_], objects_.back());
            if (auto& moved = objects_[gone->place_]) moved->place_ = gone->place_;
            objects_.pop_back();
        }
    }
}
