/*
 * Turns the XML trees of enemy behaviour into nested `BTreeTask` values and checks them against
 * the registered words. `Read` loads the tree that a table names, and `TaskOf` converts its
 * elements recursively. `Check` walks the loaded trees with `CheckTask`, which names the tree and
 * task in its messages, and `Get` hands out the trees of one enemy type.
 */
#include "enemies/ai_trees.h"

#include "enemies/ai_task_builder.h"
#include "engine/data/xml.h"
#include "model/tables/tables.h"

#include <fstream>

namespace {

BTreeTask TaskOf(const XmlElement& element) {
    BTreeTask task{element.name, {}, {}};
    // `CheckTask` wants exactly the values that a word lists, so keeping these three would make it
    // reject the task.
    for (auto& [name, value] : element.attributes) // without x, y and guid, which only editors of trees use
        if (name != "x" && name != "y" && name != "guid") task.Values[name] = value;
    for (const XmlElement& child : element.children) task.ChildTasks.push_back(TaskOf(child));
    return task;
}

void CheckTask(const BTreeTask& task, const std::string& tree, TableCheck& check) {
    const TaskWord* known = TaskWord::Find(task.Word());
    check.Expect(known, "{0}: there is no task \"{1}\"", tree, task.TaskName);
    if (!known) return;
    // Fails when both sides are equal: a parent word without children gives true and true, a
    // childless word with children false and false.
    check.Expect(known->hasChildren != task.ChildTasks.empty(), "{0}: {1} {2}", tree, task.TaskName,
                 known->hasChildren ? "needs children" : "cannot have children");
    std::vector<std::string_view> values;
    for (auto& [name, value] : task.Values) values.push_back(name);
    // Compares in order. The map sorts its keys and `TaskWord` keeps its values alphabetical, so a
    // file may write minWaitTime before maxWaitTime and still match.
    check.Expect(values == known->values, "{0}: {1} lacks a value, or has one that it does not use", tree,
                 task.TaskName);
    for (const BTreeTask& child : task.ChildTasks) CheckTask(child, tree, check);
}

struct EnemyAiTree {
    std::vector<EEnemyType> enemyTypes;
    std::vector<BTreeRootTask> trees;
    FIELDS(EnemyAiTree, enemyTypes, trees)
};

struct AiBTreeSettingsBase final : IAiBTreeSettingsBase {
    std::vector<EnemyAiTree> enemyAiTrees;

    const std::vector<BTreeRootTask>& Get(EEnemyType type) const override {
        return OrThrow(FindRowWith(enemyAiTrees, &EnemyAiTree::enemyTypes, type),
                       "[{0}] No fsm settings for enemy type {1}", "AiBTreeSettingsBase", type)
            .trees;
    }

    void Check(TableCheck& check) const {
        for (const EnemyAiTree& enemy : enemyAiTrees)
            for (const BTreeRootTask& tree : enemy.trees) CheckTask(tree.Task, tree.Name, check);
        // `Get` throws for a type that is in no row, so the check looks for each type beforehand.
        check.ExpectEach<EEnemyType>("{0} has no behaviour trees", [&](EEnemyType type) {
            return FindRowWith(enemyAiTrees, &EnemyAiTree::enemyTypes, type);
        });
    }

    FIELDS(AiBTreeSettingsBase, enemyAiTrees)
};

} // namespace

void CustomField<BTreeRootTask>::Read(const Json& json, BTreeRootTask& tree, JsonReader& reader) {
    tree.Name = json.AsText();
    const std::string path = "ai/" + tree.Name + ".xml";
    Resources& resources = Tables::ResourcesOf(reader);
    tree.Task = *resources.Made<BTreeTask>(path, [&] {
        std::ifstream file(resources.Folder() / path);
        // An empty name would give the path `ai/.xml`. The code below relies on `Fail` not
        // returning.
        if (tree.Name.empty() || !file) reader.Fail(json, "there is no " + path);
        XmlElement document = ParseXml(std::string(std::istreambuf_iterator<char>(file), {}), path);
        // The top task is the first child of the root's first child; siblings of either are
        // ignored.
        if (document.children.empty() || document.children[0].children.empty())
            reader.Fail(json, path + " has no task");
        return std::make_shared<BTreeTask>(TaskOf(document.children[0].children[0]));
    });
}

REGISTER_TABLE(IAiBTreeSettingsBase, AiBTreeSettingsBase, BoundBy::Installer)
