// The trees that decide what enemies do, `data/ai/*.xml`, and which type of enemy follows which.
#pragma once

#include "engine/data/fields.h"
#include "engine/interface.h"
#include "model/records/keys.h"

/// A node of a tree, as written in the file.
struct BTreeTask {
    std::string TaskName; // with underscores for spaces
    std::map<std::string, std::string> Values;
    std::vector<BTreeTask> ChildTasks;

    std::string Word() const {
        std::string word = TaskName;
        std::replace(word.begin(), word.end(), '_', ' ');
        return word;
    }
};

struct BTreeRootTask {
    std::string Name; // of the file
    BTreeTask Task;
};

template <>
struct CustomField<BTreeRootTask> {
    static constexpr std::string_view Name = "behaviour tree";
    static void Read(const Json& json, BTreeRootTask& tree, JsonReader& reader);
    static Json Write(const BTreeRootTask& tree) { return tree.Name; }
};

struct IAiBTreeSettingsBase : Interface {
    /// Returns the trees of a type, in the order in which they are tried. Throws if the type has no row.
    virtual const std::vector<BTreeRootTask>& Get(EEnemyType type) const = 0;
};
