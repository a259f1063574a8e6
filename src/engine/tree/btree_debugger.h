// Shows a developer what behaviour trees are doing.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/tree/behaviour_tree.h"

class BTreeDebugger final : public Component, public IFrameHook {
public:
    using Provider = std::function<std::vector<std::shared_ptr<const BehaviourTree>>()>;

    /// Creates a text with this name below `parent`. While the text is visible, calls `provider` in each frame to get
    /// the current trees.
    static BTreeDebugger& Create(const std::string& name, SceneObject& parent, Provider provider);
    void Frame() override;

    DERIVED_FIELDS(BTreeDebugger, Component, (text, Near()))

private:
    Ref<Text> text;
    Provider provider_;
};
