// Builds an enemy's behaviour tree from the words in `data/ai/*.xml`, such as `has_target`.
#include "enemies/behaviour_tree_factory.h"

#include "enemies/ai_task_builder.h"
#include "enemies/ai_trees.h"
#include "enemies/tree_nodes.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "model/game.h"

namespace {

// Looks up `name` and runs its text through `parse`. FloatOf and IntOf differ only in the parser
// they pass in.
template <class T>
T NumberOf(const TaskValues& values, const std::string& name, std::optional<T> (*parse)(std::string_view)) {
    auto value = values.find(name);
    // A missing name and text that the parser refuses both become an empty optional, so the single
    // check below reports both.
    auto number = value == values.end() ? std::nullopt : parse(value->second);
    if (!number) throw std::invalid_argument(Format("A task needs a number \"{0}\"", name));
    return *number;
}

/// All words, by the class of their builder.
std::map<std::type_index, std::pair<std::string, TaskWord>>& Words() {
    // A local static is built on the first call, so registrations that run before `main` find the
    // map ready, whatever the order of the files.
    static std::map<std::type_index, std::pair<std::string, TaskWord>> words;
    return words;
}

/// Returns "has keep target" for `HasKeepTargetConditionBuilder`.
std::string WordOf(std::string_view builder) {
    // Each ending goes at most once, in this order, so "Builder" must come first: it hides the
    // other two. `SuccessWithChanceActionBuilder` becomes `SuccessWithChance`.
    for (std::string_view ending : {"Builder", "Action", "Condition"})
        if (builder.ends_with(ending)) builder.remove_suffix(ending.size());
    std::string word;
    for (char letter : builder) {
        bool begins = letter >= 'A' && letter <= 'Z';
        // The first letter gets no space before it. Each later capital gets its own, so `UIText`
        // would give "u i text".
        if (begins && !word.empty()) word += ' ';
        word += begins ? static_cast<char>(letter - 'A' + 'a') : letter;
    }
    return word;
}

// Finds builders by their word. An unknown word throws, which also ends the Create call that asked
// for it.
struct AiTaskBuildersLibrary final : Implements<IAiTaskBuildersLibrary> {
    ITaskBuilder& Get(std::string_view name) override {
        for (ITaskBuilder* builder : taskBuilders_)
            if (builder->Name() == name) return *builder;
        throw std::invalid_argument(Format("[AiTaskBuildersLibrary] No task builder with name {0}", name));
    }

    std::vector<ITaskBuilder*> taskBuilders_ = Need();
};
REGISTER_MATCH_SERVICE(AiTaskBuildersLibrary)

struct BehaviourTreeFactory final : Implements<IBehaviourTreeFactory> {
    std::unique_ptr<BehaviourTree> Create(GameEntity& enemy) override {
        EEnemyType type = enemy.enemyType();
        TreeBuilder tree{std::string(NameOf(type))};
        // The lambda holds `this`, so the factory must live as long as the function may be called.
        tree.Random([this] { return random_.Value(); });
        // This node stays open during the loop, so every root task becomes its child, in the order
        // of the settings.
        BehaviourTreeBuilderExtensions::SelectorRepeater(tree, "selector repeater");
        for (const BTreeRootTask& root : settings_.Get(type)) {
            // Gives the root task its name in the tree and passes the child's status on unchanged.
            tree.Decorator(root.Name, [](TreeTask& child) { return child.Tick(); });
            BuildTree(tree, root.Task, enemy);
            tree.End();
        }
        return tree.Build();
    }

    // Adds a task and its descendants depth first. A sequence of a and b gives Fill(sequence),
    // Fill(a), End(a), Fill(b), End(b), End(sequence), so children land between their parent's two
    // calls.
    void BuildTree(TreeBuilder& tree, const BTreeTask& task, GameEntity& enemy) {
        ITaskBuilder& builder = library_.Get(task.Word());
        builder.Fill(tree, enemy, task.Values);
        for (const BTreeTask& child : task.ChildTasks) BuildTree(tree, child, enemy);
        builder.End(tree);
    }

    IAiBTreeSettingsBase& settings_ = Need();
    IAiTaskBuildersLibrary& library_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_MATCH_SERVICE(BehaviourTreeFactory)

} // namespace

float FloatOf(const TaskValues& values, const std::string& name) { return NumberOf(values, name, ParseFloat); }
int IntOf(const TaskValues& values, const std::string& name) {
    return static_cast<int>(NumberOf(values, name, ParseInt));
}

// `typeid(*this)` gives the most derived class, so this one method serves all builders. `at`
// throws for a class that was not registered.
std::string_view ATaskBuilder::Name() const { return Words().at(typeid(*this)).first; }

// Registering a class twice keeps the first entry and returns false.
bool TaskWord::Register(std::type_index builder, TypeId type, TaskWord word) {
    return Words().emplace(builder, std::pair{WordOf(NameOf(type)), std::move(word)}).second;
}

// The map is sorted by class, so a word needs a scan. The pointer stays valid, since map entries
// do not move.
const TaskWord* TaskWord::Find(std::string_view name) {
    for (auto& [builder, word] : Words())
        if (word.first == name) return &word.second;
    return nullptr;
}
