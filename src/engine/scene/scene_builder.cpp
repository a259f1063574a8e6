/*
 * Builds trees of scene objects from JSON. BuildScene and BuildTemplate make the top objects, and
 * Read fills in each object and goes down through ReadChild. References met on the way are only
 * noted in the File; Resolve sets them when the whole file has been read, because a path may lead
 * to an object that comes later. Complete runs last: it makes the parts that no file laid out, and
 * fills the fields that look for something near. A nested template resolves its own references
 * before the file that uses it is read further.
 */
#include "engine/scene/scene_builder.h"

#include "engine/canvas/graphics.h"
#include "engine/data/resources.h"
#include "engine/data/text.h"

/// A field that refers to a part of its view.
struct PartField {
    Component* view;
    const Field* field;
    std::string_view objectName;

    // The cast to void* gives the start of the complete object, which can differ from the
    // Component pointer if a class has several bases. ReadComponents and Complete pass the same
    // kind of address.
    void* Ref() const { return field->In(dynamic_cast<void*>(view)); }
    const RefInfo& Info() const { return *static_cast<const RefInfo*>(field->type().extra); }
};

namespace {

/// "buttonStart" and "buttonStart_" both refer to the part "ButtonStart".
std::string PartName(std::string_view field) {
    while (!field.empty() && field.back() == '_') field.remove_suffix(1);
    std::string name(field);
    // In ASCII a capital stands 32 before its small letter: 'b' is 98 and 'B' is 66.
    if (!name.empty() && name[0] >= 'a' && name[0] <= 'z') name[0] -= 32;
    return name;
}

/// The fields of a class that refer to other objects.
struct AskingFields {
    // A file may write either name after the "@", but the object that is made gets `objectName`.
    struct Part {
        const Field* field;
        std::string objectName, name;
    };
    std::vector<Part> parts;
    std::vector<const Field*> near;
};

// Works out the fields once for each class and keeps them under its class number. The entries are
// allocated one by one, so references to them, and the names that a PartField views, stay valid
// when the vector grows. A class that is not registered gets an empty entry.
const AskingFields& AskingFieldsOf(const Component& component) {
    static std::vector<std::unique_ptr<AskingFields>> known; // by class
    size_t number = component.ClassNumber();
    if (number >= known.size()) known.resize(number + 1);
    if (known[number]) return *known[number];
    AskingFields& asking = *(known[number] = std::make_unique<AskingFields>());
    const ComponentType* type = ComponentType::Of(component);
    if (!type) return asking;
    for (const Field& field : type->fields().fields) {
        if (field.marks & NearMark) asking.near.push_back(&field);
        // PartField::Info reads `extra` as a RefInfo, so a marked field without it cannot be a
        // part.
        if (!(field.marks & PartMark) || !field.type().extra) continue;
        std::string name = PartName(field.member);
        // A field whose name in files differs from its member's name uses that name for the object
        // as it is. Otherwise the name is built from the class: member `buttonStart_` with field
        // name "buttonStart" in a class "Shop" gives "[Shop] - ButtonStart".
        bool named = PartName(field.name) != name;
        asking.parts.push_back(
            {&field, named ? std::string(field.name) : Format("[{0}] - {1}", type->name, name), name});
    }
    return asking;
}

std::vector<PartField> PartsOf(const SceneObject& object) {
    std::vector<PartField> parts;
    for (auto& component : object.Components())
        for (auto& part : AskingFieldsOf(*component).parts)
            parts.push_back({component.get(), part.field, part.objectName});
    return parts;
}

/// Returns the object name of a part. Null if `object` has no view with such a part.
const std::string* NameOfPart(const SceneObject& object, std::string_view name) {
    for (auto& component : object.Components())
        for (auto& part : AskingFieldsOf(*component).parts)
            if (part.objectName == name || part.name == name) return &part.objectName;
    return nullptr;
}

// Tests the object itself first, then everything below it, depth first. A destroyed object is
// passed over together with all its children.
template <class Test>
SceneObject* FirstBelow(SceneObject& object, Test&& test) {
    if (object.IsDestroyed()) return nullptr;
    if (test(object)) return &object;
    for (SceneObject* child : object.Children())
        if (SceneObject* found = FirstBelow(*child, test)) return found;
    return nullptr;
}

/// A single value, or each value of a list.
std::span<const Json> Each(const Json& json) { return json.IsList() ? std::span(json.Items()) : std::span(&json, 1); }

} // namespace

void CustomField<Template>::Read(const Json& json, Template& value, JsonReader& reader) {
    if (json.IsNull()) {
        value.name.clear();
        return;
    }
    reader.Read(json, value.name);
    auto* file = static_cast<SceneBuilder::File*>(reader.context);
    // Without a File there are no resources to look in, so the name is then taken unchecked.
    if (file && !value.name.empty() && !file->builder.GetResources().Has("templates/" + value.name))
        reader.Fail(json, Format("there is no template \"{0}\"", value.name));
}

// Null is assigned at once, while a path has to wait for Resolve. Until then the File points to
// both the field and the JSON value, so neither may move or be deleted before that.
void ReadReference(const Json& json, void* ref, const RefInfo& info, JsonReader& reader) {
    auto* file = static_cast<SceneBuilder::File*>(reader.context);
    if (!file) reader.Fail(json, "only scenes and templates can refer to objects");
    if (json.IsNull()) info.assign(ref, nullptr);
    else if (!json.IsText()) reader.Fail(json, "a reference is a path from its own object");
    else file->references.push_back({file->object, ref, &info, &json});
}

Json WriteReference(const void* ref, const RefInfo& info) {
    SceneObject* object = info.object(ref);
    return object ? Json(object->Path()) : Json();
}

std::vector<SceneObject*> SceneBuilder::BuildScene(const Json& json, const std::string& name) {
    File file{*this, name};
    JsonReader reader(name);
    std::vector<SceneObject*> roots;
    for (auto& [key, value] : json.Entries()) {
        if (key[0] != '/')
            reader.Fail(value, Format("a scene holds only objects, whose names begin with a slash, not \"{0}\"", key));
        // One key can hold a list, which makes several root objects of the same name.
        for (const Json& one : Each(value)) {
            SceneObject& object = Make(std::string_view(key).substr(1), nullptr);
            object.building_ = true;
            Read(object, one, file, false);
            roots.push_back(&object);
        }
    }
    // Has to come before Complete, which fills only fields that are still null. The other way
    // round, it would make a plain part for a field that the file sets itself.
    Resolve(file);
    for (SceneObject* root : roots) Complete(*root);
    return roots;
}

SceneObject& SceneBuilder::BuildTemplate(std::string_view name, SceneObject* parent) {
    // "shop/Row" makes an object "Row". Without a slash, rfind returns npos, and npos + 1 is 0, so
    // the whole name is kept.
    SceneObject& object = Make(name.substr(name.rfind('/') + 1), parent);
    object.building_ = true;
    UseTemplate(object, name, *GetResources().Load("templates/" + std::string(name)));
    Complete(object);
    return object;
}

SceneObject& SceneBuilder::Make(std::string_view name, SceneObject* parent) {
    return scenes_.MakeObject(name, scene_, parent);
}

void SceneBuilder::UseTemplate(SceneObject& object, std::string_view name, const Json& json) {
    File file{*this, Format("templates/{0}.json", name)};
    // Counts the templates that are being read inside one another. The 33rd level is taken for a
    // circle, such as A using B and B using A, which would otherwise never end.
    if (++depth_ > 32) throw DataError(Format("{0}: uses itself", file.name));
    Read(object, json, file, false);
    Resolve(file);
    depth_--;
    // FindNear does not search above an object with this mark.
    object.templateRoot_ = true;
}

void SceneBuilder::Read(SceneObject& object, const Json& json, File& file, bool fromTemplate) {
    JsonReader reader(file.name);
    reader.palette = palette_.get();
    JsonReader::Place place(reader, object.Name());
    if (!json.IsObject()) reader.Fail(json, "a scene object is written in braces");
    if (const Json* use = json.Find("use")) {
        auto used = GetResources().Find("templates/" + use->AsText());
        if (!used) reader.Fail(*use, Format("there is no template \"{0}\"", use->AsText()));
        // The template is read into this same object first, so that the rest of the JSON can
        // change what it set. From here on, child keys refer to children that the template has
        // made.
        UseTemplate(object, use->AsText(), *used);
        fromTemplate = true;
    }
    // Components come before attributes, because they can make the object an element of a canvas. They come before
    // children, because parts belong to the views above them.
    for (auto& [key, value] : json.Entries())
        if (!key.empty() && key[0] >= 'A' && key[0] <= 'Z') ReadComponents(object, key, value, file, reader);
    for (auto& [key, value] : json.Entries())
        if (!key.empty() && key[0] >= 'a' && key[0] <= 'z' && key != "use") ReadAttribute(object, key, value, reader);
    // The attributes were written straight into the rectangle, so its hook has to run once more
    // after them. It is called through Component because the hook is protected there and
    // SceneBuilder is a friend of that class.
    if (RectTransform* rectangle = object.GetTransform().Rectangle()) static_cast<Component&>(*rectangle).OnRead();
    // An empty key comes here too, so that ReadChild can refuse it with a message.
    for (auto& [key, value] : json.Entries())
        if (key.empty() || !std::isalpha(static_cast<unsigned char>(key[0])))
            ReadChild(object, key, value, file, reader, fromTemplate);
}

// A plain number is a short form: "scale": 2 means (2, 2, 2), and "turn": 90 turns an object
// around the up axis, but an element of a canvas around the forward axis.
void SceneBuilder::ReadAttribute(SceneObject& object, std::string_view name, const Json& json, JsonReader& reader) {
    JsonReader::Place place(reader, name);
    auto read = [&]<class T>(T value) {
        reader.Read(json, value);
        return value;
    };
    auto& transform = object.GetTransform();
    const FieldTable& ofElements = RectTransform::Fields();
    // "at" is a field of elements as well, so without a rectangle it has to fall through to the
    // local position. Any other field of elements goes to the RectTransform in either case.
    if (ofElements.Find(name) && (transform.Rectangle() || name != "at")) {
        reader.ReadMember(name, json, dynamic_cast<void*>(&RectTransform::Of(object)), ofElements);
    } else if (name == "at") transform.LocalPosition(read(Vector3()));
    else if (name == "turn" && json.IsNumber())
        transform.LocalRotation(
            Quaternion::AngleAxis(read(0.f), transform.Rectangle() ? Vector3::Forward() : Vector3::Up()));
    else if (name == "turn") transform.LocalRotation(read(Quaternion()));
    else if (name == "scale" && json.IsNumber()) transform.LocalScale(Vector3::One() * read(0.f));
    else if (name == "scale") transform.LocalScale(read(Vector3()));
    else if (name == "active") object.activeSelf_ = read(true);
    else if (name == "tag") object.Tag(read(std::string()));
    else if (name == "layer") {
        int layer = Layers::ByName(json.AsText());
        if (layer < 0) reader.Fail(json, Format("there is no layer {0}", json.Dump()));
        object.Layer(layer);
    } else {
        std::vector<std::string_view> known = {"use", "at", "turn", "scale", "active", "tag", "layer"};
        for (const Field& field : ofElements.fields) known.push_back(field.name);
        reader.Fail(json, "objects have no such attribute" + DidYouMean(name, known));
    }
}

void SceneBuilder::ReadComponents(SceneObject& object, std::string_view name, const Json& json, File& file,
                                  JsonReader& reader) {
    const ComponentType* type = ComponentType::Find(name);
    if (!type)
        reader.Fail(json, Format("there is no component \"{0}\"{1}", name, DidYouMean(name, ComponentType::Names())));
    // Values are matched with these by position. If the template brought two components of the
    // type and the file lists three values, the first two are changed and a third component is
    // added.
    std::vector<Component*> present;
    for (auto& component : object.Components())
        if (ComponentType::Of(*component) == type) present.push_back(component.get());
    if (json.IsNull()) { // the template has this component, but the object must not
        if (name == "Transform" || name == "RectTransform")
            reader.Fail(json, Format("the {0} of an object cannot be removed", name));
        // Takes out all components of this type, even if there are several.
        std::erase_if(object.components_, [&](auto& component) { return ComponentType::Of(*component) == type; });
        return;
    }
    JsonReader::Place place(reader, name);
    size_t i = 0;
    for (const Json& value : Each(json)) {
        Component& component = i < present.size() ? *present[i] : object.Add(*type);
        i++;
        if (!value.IsObject()) reader.Fail(value, "the fields of a component are written in braces");
        // ReadReference gets the File through the reader's context, and notes this object as the
        // one from which the path starts.
        file.object = &object;
        reader.context = &file;
        void* address = dynamic_cast<void*>(&component);
        for (auto& [member, content] : value.Entries()) reader.ReadMember(member, content, address, type->fields());
        // Only the fields of components may hold references; with no context, ReadReference
        // reports an error.
        reader.context = nullptr;
        component.OnRead();
    }
}

// Asks the parent first and then each object above it, so the nearest view with such a part wins.
// The new object goes below `parent`, not directly below the view; MakeMissingPart finds it there
// by its name.
SceneObject& SceneBuilder::MakePart(SceneObject& parent, std::string_view name, const Json& json, JsonReader& reader) {
    for (SceneObject* above = &parent; above; above = above->Parent())
        if (const std::string* objectName = NameOfPart(*above, name)) return Make(*objectName, &parent);
    std::string known;
    for (SceneObject* above = &parent; above; above = above->Parent())
        for (const PartField& part : PartsOf(*above)) known.append(known.empty() ? "" : ", ").append(part.objectName);
    reader.Fail(json, Format("no view above has a part \"{0}\"; there are: {1}", name, known.empty() ? "none" : known));
}

void SceneBuilder::ReadChild(SceneObject& object, std::string_view key, const Json& json, File& file,
                             JsonReader& reader, bool fromTemplate) {
    bool added = key.starts_with("+/");
    bool isPart = key.starts_with('@');
    // Cuts "+/Row" by two characters, "/Row" and "@Row" by one. The limit is for an empty key,
    // where substr(1) would throw before the error below can be reported.
    std::string_view name = key.substr(std::min<size_t>(added ? 2 : 1, key.size()));
    if (name.empty() || (key[0] != '/' && !added && !isPart))
        reader.Fail(
            json, Format("\"{0}\" is neither an attribute, a component nor a child; children begin with a slash", key));

    if (fromTemplate && !added) {
        SceneObject* child = object.Find(name);
        // Find needs the object's own name, but a file may use the short one: "@ButtonStart" also
        // matches a child called "[Shop] - ButtonStart", at any depth.
        if (!child && isPart)
            object.Visit([&](SceneObject& below) {
                if (!child && below.Name().ends_with("- " + std::string(name))) child = &below;
            });
        // A part that the template lacks is no error, because MakePart can still create it below.
        if (!child && !isPart)
            reader.Fail(json, Format("the template has no child \"{0}\"; write \"+/{0}\" to add one", name));
        if (child && json.IsNull()) {
            child->Detach();
            child->MarkDestroyed();
            child->parent_ = nullptr;
            // The child is not deleted here but handed to the scenes, with its link to the parent
            // already cut.
            scenes_.destroyed_.push_back(child);
            return;
        }
        // Passes true on, because the children of this child come from the template as well.
        if (child) return Read(*child, json, file, true);
    }
    // A list makes one child for each value, all with the same name: "/Row": [{}, {}] gives two.
    for (const Json& one : Each(json)) {
        SceneObject& child = isPart ? MakePart(object, name, one, reader) : Make(name, &object);
        Read(child, one, file, false);
    }
}

void SceneBuilder::Resolve(File& file) {
    for (const Reference& reference : file.references) {
        const std::string& path = reference.json->AsText();
        SceneObject* target = reference.from->Find(path);
        // `assign` also fails if the target exists but has no component of the wanted type, so the
        // two cases get different messages below.
        if (target && reference.info->assign(reference.ref, target)) continue;
        // Only a failure gets this far. The reader of the object is gone by now, so a new one is
        // made to say where the reference stands.
        std::string from = reference.from->Path();
        JsonReader reader(file.name);
        JsonReader::Place place(reader, from);
        if (!target) reader.Fail(*reference.json, Format("there is no object \"{0}\" from here", path));
        reader.Fail(*reference.json, Format("\"{0}\" has no {1}", path, reference.info->target->name()));
    }
    file.references.clear();
}

void SceneBuilder::Complete(SceneObject& object) {
    auto parts = PartsOf(object);
    // A window whose file has no layout yet shows its parts one below the other.
    if (parts.size() > 1 && object.children_.empty() && object.GetTransform().Rectangle() && !object.Get<LayoutGroup>())
        object.Add<Column>().gap = 12;
    // Parts that a reference in the file has already set are left alone.
    for (const PartField& part : parts)
        if (!part.Info().object(part.Ref())) MakeMissingPart(object, part);
    // Comes after the missing parts are made, so that these fields can find them. What the views
    // further down lack is made only after this.
    for (auto& component : object.components_)
        for (const Field* field : AskingFieldsOf(*component).near)
            FindNear(object, field->In(dynamic_cast<void*>(component.get())), field->type());
    // Comes last, so that parts which were just made are completed too.
    for (size_t i = 0; i < object.children_.size(); i++) Complete(*object.children_[i]);
}

/// Creates a plain part if the file leaves it out. Adds a plain component if the file gives the part none.
void SceneBuilder::MakeMissingPart(SceneObject& object, const PartField& part) {
    // Tries the cheapest way first: an object that has the part's name, then the plain template,
    // then a bare component. After each step `assign` tells whether the field could be set.
    SceneObject* laidOut = FirstBelow(object, [&](SceneObject& below) { return below.Name() == part.objectName; });
    SceneObject& child = laidOut ? *laidOut : Make(part.objectName, &object);
    if (part.Info().assign(part.Ref(), &child)) return;
    // The wanted type may not be registered, as with an interface. Then there is no component that
    // could be added.
    const ComponentType* plain = ComponentType::Of(*part.Info().target);
    if (!plain)
        throw DataError(Format("{0}: there is no plain {1}, so a file must lay this part out", part.objectName,
                               part.Info().target->name()));
    std::string look = "plain/" + std::string(plain->name);
    // An object that a file laid out keeps its look; only a newly made one gets the template. Its
    // label shows the member's name until something else is set, such as "ButtonStart" for
    // `buttonStart_`.
    if (auto json = laidOut ? nullptr : GetResources().Find("templates/" + look)) {
        UseTemplate(child, look, *json);
        if (SceneObject* label = child.Find("Label"))
            if (Text* text = label->Get<Text>()) text->Value(PartName(part.field->member));
    }
    // The template may have brought the component already, and a second one must not be added.
    if (part.Info().assign(part.Ref(), &child)) return;
    child.Add(*plain);
    part.Info().assign(part.Ref(), &child);
}

void SceneBuilder::FindNear(SceneObject& object, void* value, const TypeInfo& kind) {
    if (kind.kind == TypeKind::List) {
        // A list that already has elements is kept as it is.
        if (kind.count(value)) return;
        auto* info = static_cast<const RefInfo*>(kind.element().extra);
        // A spare element, on which `assign` can test each object before the list has its size.
        auto probe = kind.element().make();
        std::vector<SceneObject*> found;
        object.Visit([&](SceneObject& below) {
            if (info->assign(probe.get(), &below)) found.push_back(&below);
        });
        // Resized only once, when the number is known, so that `at` has an element for each object
        // found.
        kind.resize(value, found.size());
        for (size_t i = 0; i < found.size(); i++) info->assign(const_cast<void*>(kind.at(value, i)), found[i]);
        return;
    }
    auto* info = static_cast<const RefInfo*>(kind.extra);
    if (!info || info->object(value)) return;
    // `assign` is test and action in one: the first object that has the wanted type is stored in
    // the field, and the search ends.
    bool done = FirstBelow(object, [&](SceneObject& below) { return info->assign(value, &below); });
    // Looks only at the objects above, not at their other children. The root of a template is
    // still tried, but nothing beyond it, so a template does not depend on where it is placed. If
    // `object` is such a root itself, the loop does not run.
    for (SceneObject* above = &object; !done && !above->templateRoot_ && above->Parent();) {
        above = above->Parent();
        done = info->assign(value, above);
    }
}
