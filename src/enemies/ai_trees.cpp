#include "enemies/ai_trees.h"

#include "enemies/enemy_settings.h"
#include "engine/data/xml.h"
#include "model/tables/tables.h"

#include <fstream>

namespace {

BTreeTask TaskOf(const XmlElement& element) {
    BTreeTask task{element.name, {}, {}};
    for (auto& [name, value] : element.attributes)
        if (name != "x" && name != "y" && name != "guid") task.Values[name] = value; // where it stands on the drawing
    for (const XmlElement& child : element.children) task.ChildTasks.push_back(TaskOf(child));
    return task;
}

/// What trees are built from, and what a task must be told.
struct KnownTask {
    std::string_view name;
    bool hasChildren = false;
    std::vector<std::string_view> values = {};
};
const std::vector<KnownTask>& KnownTasks() {
    static const std::vector<KnownTask> tasks{
        {"sequence", true},
        {"selector", true},
        {"selector_random", true},
        {"repeater", true},
        {"selector_repeater", true},
        {"inverter", true},
        {"return_success", true},
        {"return_failure", true},
        {"success_with_chance", false, {"chance", "outOf"}},
        {"has_target"},
        {"has_keep_target"},
        {"is_player_target"},
        {"is_construction_target"},
        {"is_target_available"},
        {"is_target_in_attack_angle"},
        {"is_target_in_attack_distance"},
        {"is_player_in_radius"},
        {"is_remaining_distance_low", false, {"distanceType", "threshold"}},
        {"path_to_player_exists"},
        {"attack"},
        {"keep_target", false, {"maxTimer", "minTimer"}},
        {"continue_going_to_target"},
        {"set_target_player"},
        {"set_target_train"},
        {"remove_target"},
        {"look_to_target"},
        {"go_to_noise"},
        {"find_construction_to_attack"},
        {"move_to_target"},
        {"find_random_point", false, {"maxOffset", "minOffset"}},
        {"remove_desired_position"},
        {"wait_time", false, {"maxWaitTime", "minWaitTime"}},
        {"is_attacking"},
        {"was_attacked"},
        {"chance_idle"},
        {"idle"},
        {"wander_around_home"},
        {"go_to_end_point"},
        {"has_end_point"},
        {"move_stopped"},
        {"is_target_in_look_range"},
    };
    return tasks;
}

void CheckTask(const BTreeTask& task, const std::string& tree, TableCheck& check) {
    auto* known = FindRow(KnownTasks(), &KnownTask::name, task.TaskName);
    check.Expect(known, "{0}: there is no task \"{1}\"", tree, task.TaskName);
    if (!known) return;
    check.Expect(known->hasChildren != task.ChildTasks.empty(), "{0}: {1} {2}", tree, task.TaskName,
                 known->hasChildren ? "needs children" : "has no children");
    std::vector<std::string_view> values;
    for (auto& [name, value] : task.Values) values.push_back(name);
    check.Expect(values == known->values, "{0}: {1} is told other values than it needs", tree, task.TaskName);
    for (const BTreeTask& child : task.ChildTasks) CheckTask(child, tree, check);
}

struct EnemyAiTree {
    std::vector<EEnemyType> enemyTypes;
    std::vector<BTreeRootTask> trees;
    FIELDS(EnemyAiTree, enemyTypes, trees)
};

class AiBTreeSettingsBase final : public IAiBTreeSettingsBase {
    std::vector<EnemyAiTree> enemyAiTrees;

public:
    const std::vector<BTreeRootTask>& Get(EEnemyType type) const override {
        return OrThrow(FindRowWith(enemyAiTrees, &EnemyAiTree::enemyTypes, type),
                       "[{0}] No fsm settings for enemy type {1}", "AiBTreeSettingsBase", type)
            .trees;
    }

    void Check(TableCheck& check) const {
        for (const EnemyAiTree& enemy : enemyAiTrees)
            for (const BTreeRootTask& tree : enemy.trees) CheckTask(tree.Task, tree.Name, check);
        if (check.IsShipped())
            for (const ZombieSettingsVo& enemy : check.Table<IZombieSettingsBase>().Settings()) Get(enemy.enemyType);
    }

    FIELDS(AiBTreeSettingsBase, enemyAiTrees)
};

} // namespace

void CustomField<BTreeRootTask>::Read(const Json& json, BTreeRootTask& tree, JsonReader& reader) {
    tree.Name = json.AsText();
    const std::string path = "ai/" + tree.Name + ".xml";
    std::ifstream file(Tables::ResourcesOf(reader).Folder() / path);
    if (tree.Name.empty() || !file) reader.Fail(json, "there is no " + path);
    XmlElement document = ParseXml(std::string(std::istreambuf_iterator<char>(file), {}), path);
    if (document.children.empty() || document.children[0].children.empty()) reader.Fail(json, path + " has no task");
    tree.Task = TaskOf(document.children[0].children[0]);
}

REGISTER_TABLE(IAiBTreeSettingsBase, AiBTreeSettingsBase, BoundBy::Installer)
