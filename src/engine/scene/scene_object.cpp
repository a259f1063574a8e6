/*
 * Keeps the tree of scene objects consistent while it is renamed, moved, switched on and off, or
 * destroyed. An object owns its components, but links to parents and children are plain pointers.
 * Changes to the tree add to the shared `changes_` count of `Scenes`, which also receives the
 * calls to activate components and the queues of destroyed things. Transforms cache their world
 * matrix and only mark it stale on a move, so the next read computes it.
 */
#include "engine/scene/scenes.h"

#include "engine/canvas/rect_transform.h"
#include "engine/data/text.h"
#include "engine/scene/cached_component.h"

// Ids count up from 1 and are not reused.
Object::Object() {
    static int64_t last = 0;
    id_ = ++last;
}

// The object counts as one holder of its life record. If other holders remain, the record outlives
// the object and the last of them has to delete it.
Object::~Object() {
    ReadAsNone();
    if (life_ && --life_->holders == 0) delete life_;
}

void ThrowMissing(const std::type_info& wanted) {
    throw std::logic_error(std::string("A destroyed or missing object was used: ") + wanted.name());
}

// --- components ---

template const FieldTable& Component::Fields<Component>();

::Transform& Component::GetTransform() const { return object_->GetTransform(); }
Engine& Component::GetEngine() const { return object_->GetEngine(); }

// On an inactive object, or before `Adopt` has set `object_`, only the flag changes and no hook is
// triggered.
void Component::Enabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (!object_ || !object_->ActiveInHierarchy()) return;
    Scenes& scenes = object_->GetScene().All();
    enabled ? scenes.Activate(*this) : scenes.Deactivate(*this);
}

// The component is only queued and stays in its object's list, so loops over that list can go on.
// `As` skips it from now on.
void Component::Destroy() {
    if (IsDestroyed()) return;
    ReadAsNone();
    Scenes& scenes = object_->GetScene().All();
    scenes.changes_++;
    scenes.destroyedComponents_.push_back(this);
}

namespace {

struct ComponentTypes {
    // Both maps point to entries in here. A deque does not move its entries when it grows at the
    // end, as a vector would.
    std::deque<ComponentType> all;
    std::unordered_map<std::string_view, const ComponentType*> byName;
    std::unordered_map<const char*, const ComponentType*> byClass; // by pointer, as each class has one name object
};
// Created on first use, so it exists for registrations during static initialisation, in whatever
// order the files come.
ComponentTypes& Types() {
    static ComponentTypes types;
    return types;
}
const ComponentType* In(const auto& types, const auto& key) {
    auto found = types.find(key);
    return found == types.end() ? nullptr : found->second;
}

} // namespace

int ComponentType::Register(ComponentType type) {
    ComponentTypes& types = Types();
    const ComponentType& kept = types.all.emplace_back(type);
    if (!types.byName.emplace(kept.name, &kept).second)
        throw std::logic_error(Format("Two components are called {0}", kept.name));
    // A class registered under two names keeps its first entry here, as `emplace` does not
    // overwrite.
    types.byClass.emplace(kept.type->name(), &kept);
    // The number of types so far: 1 for the first, 2 for the second.
    return static_cast<int>(types.all.size());
}

const ComponentType* ComponentType::Find(std::string_view name) { return In(Types().byName, name); }
const ComponentType* ComponentType::Of(const std::type_info& type) { return In(Types().byClass, type.name()); }

std::vector<std::string_view> ComponentType::Names() {
    std::vector<std::string_view> names;
    for (auto& type : Types().all) names.push_back(type.name);
    return names;
}

// --- scene objects ---

void* KnownCasts::Cast(Component& component, void* (*cast)(Component&)) {
    // An offset is valid for one exact class only, so classes with different layouts need
    // different numbers. If a base starts 16 bytes into a class, 16 is stored and later calls just
    // add it. A failed cast is remembered as `None`, so it is not tried again either.
    size_t number = component.ClassNumber();
    if (number >= places_.size()) places_.resize(number + 1, Unknown);
    ptrdiff_t& place = places_[number];
    char* start = reinterpret_cast<char*>(&component);
    if (place == Unknown) {
        void* part = cast(component);
        place = part ? static_cast<char*>(part) - start : None;
    }
    return place == None ? nullptr : start + place;
}

SceneObject::SceneObject(Namesakes& named, ::Scene& scene) : named_(&named), scene_(&scene) {
    auto transform = Component::New<::Transform>();
    transform_ = transform.get();
    transform_->object_ = this;
    components_.reserve(4); // enough for most objects
    // The transform is always the first component. It does not go through `Adopt`, so `OnAdded` is
    // not called for it here.
    components_.push_back(std::move(transform));
}

Engine& SceneObject::GetEngine() const { return scene_->All().GetEngine(); }

void SceneObject::Name(std::string name) {
    // Must come before `named_` changes, as `ForgetName` gets only the object and the old list is
    // reached through it.
    Scenes::ForgetName(*this);
    named_ = &scene_->All().NamesakesOf(name);
    named_->second.push_back(this);
}

std::string SceneObject::Path() const { return parent_ ? parent_->Path() + "/" + Name() : Name(); }

void SceneObject::Layer(int layer) {
    layer_ = layer;
    // The world matrix does not depend on the layer, so listeners are told without marking
    // anything stale.
    transform_->Tell();
}

void SceneObject::LayerOfAll(int layer) {
    Visit([layer](SceneObject& object) { object.Layer(layer); });
}

void SceneObject::SetActive(bool active) {
    if (activeSelf_ == active) return;
    activeSelf_ = active;
    UpdateActive();
}

void SceneObject::UpdateActive() {
    // If a parent is switched on, a child with its own flag off sees no change here, and the walk
    // stops at that child.
    bool active = activeSelf_ && !building_ && (!parent_ || parent_->activeInHierarchy_);
    if (active == activeInHierarchy_) return;
    // Set before the hooks run, so that they see the new state. If a hook switches back, the
    // nested call does the whole job and the loops below stop.
    activeInHierarchy_ = active;
    scene_->All().changes_++;
    // Hooks may add components and children, or switch the object back.
    for (size_t i = 0; i < components_.size() && activeInHierarchy_ == active; i++)
        active ? scene_->All().Activate(*components_[i]) : scene_->All().Deactivate(*components_[i]);
    for (size_t i = 0; i < children_.size() && activeInHierarchy_ == active; i++) children_[i]->UpdateActive();
}

void SceneObject::Parent(SceneObject* parent, bool worldPositionStays) {
    if (parent == parent_) return;
    // Walks up from the new parent. The check comes before any change, so a refused move leaves
    // the tree as it was.
    for (SceneObject* p = parent; p; p = p->parent_)
        if (p == this) throw std::logic_error(Format("{0} cannot be moved below itself", Path()));
    // World values have to be read while the old parent still applies.
    Vector3 position = transform_->Position(), scale = transform_->LossyScale();
    Quaternion rotation = transform_->Rotation();
    // Uses `parent_` and `scene_` to find the old list, so it must run before either changes.
    Detach();
    SceneObject* before = parent_;
    ::Scene* scene = parent ? parent->scene_ : scene_;
    parent_ = parent;
    (parent ? parent->children_ : scene->roots_).push_back(this);
    if (scene != scene_) Visit([scene](SceneObject& object) { object.scene_ = scene; });
    if (worldPositionStays) {
        // A world scale of 6 below a parent with scale 2 becomes a local scale of 3.
        Vector3 outer = parent ? parent->transform_->LossyScale() : Vector3::One();
        transform_->LocalScale({scale.x / outer.x, scale.y / outer.y, scale.z / outer.z});
        transform_->Place(position, rotation);
    }
    // Needed even if no local value has changed, as the world matrix depends on the new parent.
    transform_->Moved();
    if (before) before->ChildrenChanged();
    if (parent) parent->ChildrenChanged();
    UpdateActive();
}

void SceneObject::ChildrenChanged() {
    if (RectTransform* rectangle = transform_->Rectangle()) rectangle->OnChildrenChanged();
}

// Removes the object from its list but leaves `parent_` as it is. The caller has to insert it
// again.
void SceneObject::Detach() {
    scene_->All().changes_++;
    std::erase(parent_ ? parent_->children_ : scene_->roots_, this);
}

int SceneObject::SiblingIndex() const {
    auto& siblings = parent_ ? parent_->children_ : scene_->roots_;
    return static_cast<int>(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void SceneObject::SiblingIndex(int index) {
    auto& siblings = parent_ ? parent_->children_ : scene_->roots_;
    if (index == SiblingIndex()) return;
    Detach();
    // The index counts without the object itself: in A, B, C, moving A to 2 gives B, C, A. Values
    // out of range go to the nearest end.
    siblings.insert(siblings.begin() + std::clamp(index, 0, static_cast<int>(siblings.size())), this);
    if (parent_) parent_->ChildrenChanged();
}

SceneObject* SceneObject::Find(std::string_view path) const {
    const SceneObject* at = this; // null: the scene itself, whose children are the roots
    for (size_t from = 0, to; from < path.size(); from = to + 1) {
        // The last part has no slash after it, so `npos` is cut to the length and the loop ends
        // after this part.
        to = std::min(path.find('/', from), path.size());
        std::string_view part = path.substr(from, to - from);
        // Empty parts are skipped, so a leading slash does not make the search start at the roots.
        if (part.empty() || part == ".") continue;
        if (part == "..") {
            // One ".." from a root leads to the scene itself, and there is nothing above that.
            if (!at) return nullptr;
            at = at->parent_;
            continue;
        }
        auto& children = at ? at->children_ : scene_->roots_;
        // Destroyed children are still in the list, so a new child of the same name must be found
        // behind them.
        auto found = std::find_if(children.begin(), children.end(),
                                  [&](SceneObject* child) { return child->Name() == part && !child->IsDestroyed(); });
        if (found == children.end()) return nullptr;
        at = *found;
    }
    return const_cast<SceneObject*>(at);
}

SceneObject& SceneObject::AddChild(std::string name) { return scene_->All().Create(std::move(name), this); }

Component& SceneObject::Add(const ComponentType& type) {
    auto component = type.make();
    Component& added = *component;
    Adopt(std::move(component));
    return added;
}

void SceneObject::Adopt(std::unique_ptr<Component> component) {
    Component& added = *component;
    // Comes before `OnAdded` and `Activate`, as hooks may use the object.
    added.object_ = this;
    components_.push_back(std::move(component));
    scene_->All().changes_++;
    added.OnAdded();
    if (activeInHierarchy_) scene_->All().Activate(added);
}

void SceneObject::Visit(Call<void(SceneObject&)> visit, bool includeInactive) const {
    if (IsDestroyed() || (!includeInactive && !activeInHierarchy_)) return;
    visit(transform_->GetObject());
    // By index, as `visit` may add children. Those added at the end are visited too.
    for (size_t i = 0; i < children_.size(); i++) children_[i]->Visit(visit, includeInactive);
}

void SceneObject::MarkDestroyed() {
    ReadAsNone();
    scene_->All().changes_++;
    for (auto& component : components_) component->ReadAsNone();
    for (SceneObject* child : children_) child->MarkDestroyed();
}

void SceneObject::Destroy() {
    if (IsDestroyed()) return;
    MarkDestroyed();
    // Only the top object is queued, although everything below it has been marked as well.
    scene_->All().destroyed_.push_back(this);
    if (parent_) parent_->ChildrenChanged();
}

void SceneObject::DestroyChildren() {
    // Loops over a copy, in case the list changes during `Destroy`.
    for (SceneObject* child : std::vector(children_)) child->Destroy();
}

// --- transform ---

REGISTER_COMPONENT(Transform)

template const TypeInfo& TypeOf<Template>();
// The one instantiation that belongs to the `extern template` in the header.
template const TypeInfo& TypeOf<Ref<SceneObject>>();
template const TypeInfo& TypeOf<Ref<Transform>>();
template const TypeInfo& TypeOf<std::vector<Ref<CachedComponent>>>();

void Transform::Moved() {
    version_++;
    // This holds because `World` refreshes the parents before the child, so no child is fresh
    // below a stale parent. Listeners are thus told only of the first move after a read, while
    // `version_` counts on.
    if (stale_) return; // the children are stale too
    stale_ = true;
    Tell();
    for (SceneObject* child : GetObject().Children()) child->GetTransform().Moved();
}

void Transform::Tell() const {
    // `next_` is read after the call, so a listener must still exist when its `OnMoved` returns.
    for (MoveListener* listener = listeners_; listener; listener = listener->next_) listener->OnMoved();
}

// The link is inside the listener, so it can be in one list only. Adding it twice would make the
// list endless.
void Transform::Listen(MoveListener& listener) { listener.next_ = std::exchange(listeners_, &listener); }

void Transform::Forget(MoveListener& listener) {
    // Points to the link rather than to the listener, so the first one needs no special case. An
    // unknown listener is ignored.
    MoveListener** at = &listeners_;
    while (*at && *at != &listener) at = &(*at)->next_;
    if (*at) *at = listener.next_;
}

const Matrix34& Transform::World() const {
    if (stale_) {
        Matrix34 local = Matrix34::Trs(position_, rotation_, scale_);
        SceneObject* parent = GetObject().Parent();
        // Goes up only as far as the nearest parent whose matrix is still valid.
        world_ = parent ? parent->GetTransform().World() * local : local;
        stale_ = false;
    }
    return world_;
}

void Transform::LocalPosition(const Vector3& position) {
    if (position != position_) {
        position_ = position;
        Moved();
    }
    if (rectangle_) rectangle_->OnMoved(); // even if nothing has changed, as the parent may be new
}

void Transform::LocalRotation(const Quaternion& rotation) {
    if (rotation == rotation_) return;
    rotation_ = rotation;
    Moved();
}

void Transform::LocalScale(const Vector3& scale) {
    if (scale == scale_) return;
    scale_ = scale;
    Moved();
}

void Transform::Position(const Vector3& position) {
    ::Transform* parent = Parent();
    LocalPosition(parent ? parent->InverseTransformPoint(position) : position);
}

Quaternion Transform::Rotation() const {
    ::Transform* parent = Parent();
    return parent ? parent->Rotation() * rotation_ : rotation_;
}

void Transform::Rotation(const Quaternion& rotation) {
    ::Transform* parent = Parent();
    // A parent turned by 30 degrees and a wanted 90 about the same axis give a local 60.
    // Normalizing keeps rounding errors from adding up.
    LocalRotation(parent ? (parent->Rotation().Inverse() * rotation).Normalized() : rotation);
}

Vector3 Transform::LossyScale() const {
    ::Transform* parent = Parent();
    // Multiplies the scales up to the root, 2 below 3 being 6, and leaves rotations out of
    // account.
    return parent ? parent->LossyScale() * scale_ : scale_;
}

void Transform::Place(const Vector3& position, const Quaternion& rotation) {
    Position(position);
    Rotation(rotation);
}

::Transform* Transform::Parent() const {
    SceneObject* parent = GetObject().Parent();
    return parent ? &parent->GetTransform() : nullptr;
}

void Transform::Parent(::Transform* parent, bool worldPositionStays) {
    GetObject().Parent(parent ? &parent->GetObject() : nullptr, worldPositionStays);
}
