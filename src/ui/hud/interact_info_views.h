// What the player looks at: a button that offers to use it, and its name.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/container/service.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/records/interact_info.h"
#include "ui/framework/linkable_ui_view.h"

/// Draws one or two kinds of interaction. Each view has its own ones.
class IInteractProcessor {
public:
    virtual ~IInteractProcessor() = default;
    virtual bool CanProcess(const InteractInfo& info) const = 0;
    virtual void ProcessInteractSuccess(const IInteractParameters& parameters) = 0;
    virtual void ProcessInteractFail(const IInteractParameters& parameters) = 0;
};

class InteractLinkableButton;
class InteractLinkableText;

class IInteractButtonProcessor : public IInteractProcessor {
public:
    virtual void Configure(InteractLinkableButton& button) = 0;
};
class IInteractTextProcessor : public IInteractProcessor {
public:
    virtual void Configure(InteractLinkableText& text) = 0;
};

/// Empty if nobody draws what is in focus.
class AInteractLinkableObject : public ListeningUiView<GameEntity>, public IInteractInfoListener {
public:
    void OnInteractInfo(GameEntity& entity, const std::optional<InteractInfo>& value) override;
    /// Whether that is in focus now.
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
    Ref<SceneObject> ShadowTextInteract; // the frame of the word
    Ref<Text> TextInteract;
    Ref<SceneObject> HowToClimb;
    Ref<Button> ButtonInteract;
    Ref<Button> ButtonHarvest; // shows nothing: there the attack button strikes, but a touch on the icon does, too
    Ref<SceneObject> Background;

    void Reset() override;
    DERIVED_FIELDS(InteractLinkableButton, AInteractLinkableObject, (ImageIcon, Required()),
                   (ShadowTextInteract, Required()), (TextInteract, Required()), (HowToClimb, Required()),
                   (ButtonInteract, Required()), (ButtonHarvest, Required()), (Background, Required()))
};

class InteractLinkableText final : public AInteractLinkableObject {
public:
    void Construct(std::vector<IInteractTextProcessor*> processors);

    Ref<SceneObject> ShadowText; // the frame of the name
    Ref<::Text> Text;

    void Reset() override { ShadowText->SetActive(false); }
    DERIVED_FIELDS(InteractLinkableText, AInteractLinkableObject, (ShadowText, Required()), (Text, Required()))
};
