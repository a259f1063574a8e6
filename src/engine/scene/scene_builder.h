// Builds scene objects from files. docs/scenes.md describes the grammar.
#pragma once

#include "engine/data/resources.h"
#include "engine/scene/scenes.h"

struct PartField;

class SceneBuilder {
public:
    SceneBuilder(Scenes& scenes, Scene& scene)
        : scenes_(scenes), scene_(scene), palette_(GetResources().Find("palette")) {}

    /// Builds all objects of a scene file, and returns the roots. Their hooks have not run yet.
    std::vector<SceneObject*> BuildScene(const Json& json, const std::string& file);
    SceneObject& BuildTemplate(std::string_view name, SceneObject* parent);

    Resources& GetResources() const { return scenes_.GetResources(); }

private:
    friend void ReadReference(const Json&, void*, const RefInfo&, JsonReader&);
    friend struct CustomField<Template>;

    /// A path in a file. It is resolved when the whole file has been read.
    struct Reference {
        SceneObject* from;
        void* ref;
        const RefInfo* info;
        const Json* json;
    };
    struct File {
        SceneBuilder& builder;
        std::string name;
        std::vector<Reference> references;
        SceneObject* object = nullptr; // the object that is being read
    };

    SceneObject& Make(std::string_view name, SceneObject* parent);
    void Read(SceneObject& object, const Json& json, File& file, bool fromTemplate);
    void ReadAttribute(SceneObject& object, std::string_view name, const Json& json, JsonReader& reader);
    void ReadComponents(SceneObject& object, std::string_view name, const Json& json, File& file, JsonReader& reader);
    void ReadChild(SceneObject& object, std::string_view key, const Json& json, File& file, JsonReader& reader,
                   bool fromTemplate);
    /// Creates the object for a part. Its name comes from the nearest view above that has this part.
    SceneObject& MakePart(SceneObject& parent, std::string_view part, const Json& json, JsonReader& reader);
    void UseTemplate(SceneObject& object, std::string_view name, const Json& json);
    void Resolve(File& file);
    /// On and below the object, creates parts that are in no file, and sets references that are marked `Near`.
    void Complete(SceneObject& object);
    void MakeMissingPart(SceneObject& object, const PartField& part);
    /// Sets an empty reference to the first match: on or below the object, or else above it, up to the template's root.
    /// A list gets all matches on and below the object.
    static void FindNear(SceneObject& object, void* value, const TypeInfo& kind);

    Scenes& scenes_;
    Scene& scene_;
    std::shared_ptr<const Json> palette_;
    int depth_ = 0;
};

/// Whether the root of a template has a component of class or interface `T`.
template <class T>
bool Carries(Resources& resources, const std::string& name) {
    auto json = resources.Load("templates/" + name);
    for (auto& [key, value] : json->Entries()) {
        if (key == "use" && Carries<T>(resources, value.AsText())) return true;
        const ComponentType* type = ComponentType::Find(key);
        if (type && dynamic_cast<T*>(type->make().get())) return true;
    }
    return false;
}
