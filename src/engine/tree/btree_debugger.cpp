/*
 * Writes one line per tree in each frame: its name, then its running tasks from parent to child,
 * for example "Guard: selector > idle".
 */
#include "engine/tree/btree_debugger.h"

#include "engine/data/text.h"
#include "engine/engine.h"

BTreeDebugger& BTreeDebugger::Create(const std::string& name, SceneObject& parent, Provider provider) {
    SceneObject& object = parent.GetEngine().scenes.Instantiate("develop/trees", {.parent = &parent});
    object.Name(name);
    auto& debugger = *object.Get<BTreeDebugger>();
    debugger.provider_ = std::move(provider);
    return debugger;
}

void BTreeDebugger::Frame() {
    // Create sets the provider only after the object has been instantiated.
    if (!provider_) return;
    std::vector<std::string> lines;
    for (auto& tree : provider_()) lines.push_back(Format("{0}: {1}", tree->Name(), Join(tree->UnderWay(), " > ")));
    text->Value(Join(lines, "\n"));
}

REGISTER_COMPONENT(BTreeDebugger)
