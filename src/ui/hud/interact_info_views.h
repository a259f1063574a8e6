// The object that the player looks at: its name, and a button to use it.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/container/service.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/records/interact_info.h"
#include "ui/framework/linkable_ui_view.h"

/// Draws one or two types of interaction. Each view has its own processors.
struct IInteractProcessor : Interface {
    virtual bool CanProcess(const InteractInfo& info) const = 0;
    virtual void ProcessInteractSuccess(const IInteractParameters& parameters) = 0;
    virtual void ProcessInteractFail(const IInteractParameters& parameters) = 0;
};

class InteractLinkableButton;
class InteractLinkableText;

struct IInteractButtonProcessor : IInteractProcessor {
    virtual void Configure(InteractLinkableButton& button) = 0;
};
struct IInteractTextProcessor : IInteractProcessor {
    virtual void Configure(InteractLinkableText& text) = 0;
};

/// Empty if no processor can draw the object in focus.
class AInteractLinkableObject : public ListeningUiView<GameEntity>, public IInteractInfoListener {
public:
    void OnInteractInfo(GameEntity& entity, const std::optional<InteractInfo>& value) override;
    /// Whether an interaction of this type is in focus.
    bool Shows(InteractType type) const { return cachedInteractInfo_ && cachedInteractInfo_->Type == type; }

protected:
    void Listen(GameEntity& entity) override;
    std::vector<IInteractProcessor*> processors_;

private:
    std::optional<InteractInfo> cachedInteractInfo_;
};

class InteractLinkableButton final : public AInteractLinkableObject {
public:
    void Construct(std::vector<IInteractButtonProcessor*> processors);

    Ref<Image> ImageIcon;
    Ref<SceneObject> ShadowTextInteract; // frame of the text
    Ref<Text> TextInteract;
    Ref<SceneObject> HowToClimb;
    Ref<Button> ButtonInteract;
    Ref<Button> ButtonHarvest; // replaces `ButtonInteract` for trees and the like; works like the attack button
    Ref<SceneObject> Background;

    void Reset() override;
    DERIVED_FIELDS(InteractLinkableButton, AInteractLinkableObject, (ImageIcon, Required()),
                   (ShadowTextInteract, Required()), (TextInteract, Required()), (HowToClimb, Required()),
                   (ButtonInteract, Required()), (ButtonHarvest, Required()), (Background, Required()))
};

class InteractLinkableText final : public AInteractLinkableObject {
public:
    void Construct(std::vector<IInteractTextProcessor*> processors);

    Ref<SceneObject> ShadowText; // frame of the name
    Ref<::Text> Text;

    void Reset() override { ShadowText->SetActive(false); }
    DERIVED_FIELDS(InteractLinkableText, AInteractLinkableObject, (ShadowText, Required()), (Text, Required()))
};
