/*
 * Draws the button and the name for the object in focus. A view receives each change of the
 * interaction info and passes it to those of its processors that accept the type, and these write
 * straight into the parts of the view. The button and the name have separate sets of processors,
 * so one can be drawn while the other stays empty. Construct has to run before the first info
 * arrives, because Configure gives each processor its view. A processor replaces what the previous
 * one drew without a Reset in between, so it has to set every part that another may have left on.
 */
#include "ui/hud/interact_info_views.h"

#include "engine/container/named_services.h"
#include "interaction/interact_parameters.h"
#include "items/icons.h"
#include "items/object_localizer.h"

REGISTER_COMPONENT(InteractLinkableButton)
REGISTER_COMPONENT(InteractLinkableText)

void AInteractLinkableObject::Listen(GameEntity& entity) {
    listening_ += entity.Listen(*this);
    Reset();
}

void AInteractLinkableObject::OnInteractInfo(GameEntity&, const std::optional<InteractInfo>& value) {
    // Equal info is not drawn again, so the processors run only on a real change.
    if (value == cachedInteractInfo_) return;
    // Stored before the processors run, so that Shows already answers for the new object while
    // they draw.
    cachedInteractInfo_ = value;
    bool drawn = false;
    if (value)
        for (IInteractProcessor* processor : processors_)
            if (processor->CanProcess(*value)) {
                // Parameters is dereferenced unchecked, so info of a type that a processor accepts
                // must carry parameters.
                value->Success ? processor->ProcessInteractSuccess(*value->Parameters)
                               : processor->ProcessInteractFail(*value->Parameters);
                drawn = true;
            }
    // Reached with nothing drawn when the focus is empty or no processor accepts the type. Without
    // this, the previous object would stay on screen.
    if (!drawn) Reset();
}

void InteractLinkableButton::Construct(std::vector<IInteractButtonProcessor*> processors) {
    // Hands each processor this view first. Their pointers to it are null until then, and drawing
    // uses them unchecked.
    for (auto* processor : processors) processor->Configure(*this);
    processors_.assign(processors.begin(), processors.end());
}

void InteractLinkableButton::Reset() {
    for (SceneObject* part : {&ImageIcon->GetObject(), ShadowTextInteract.Get(), &ButtonInteract->GetObject(),
                              &ButtonHarvest->GetObject(), Background.Get()})
        part->SetActive(false);
}

void InteractLinkableText::Construct(std::vector<IInteractTextProcessor*> processors) {
    for (auto* processor : processors) processor->Configure(*this);
    processors_.assign(processors.begin(), processors.end());
}

namespace {

// --- the button ---

class AButtonProcessor : public Implements<IInteractButtonProcessor> {
public:
    bool CanProcess(const InteractInfo& info) const override { return info.Type == type_; }
    void Configure(InteractLinkableButton& button) override { button_ = &button; }
    void ProcessInteractSuccess(const IInteractParameters& parameters) override {
        ShowButton(true);
        Show(icons_.Get(type_), Word(parameters));
    }
    /// Removes the button of the previous object.
    void ProcessInteractFail(const IInteractParameters&) override { button_->Reset(); }

protected:
    // The word may be left out by processors that override Word or draw in their own way.
    explicit AButtonProcessor(InteractType type, std::string word = {}) : type_(type), word_(std::move(word)) {}
    virtual std::string Word(const IInteractParameters&) const { return word_; }
    // The two buttons are switched together so that they never overlap: `ShowButton(true)` gives
    // the normal button with its background, `ShowButton(false, true)` the harvest button without
    // one, and `ShowButton(false)` neither.
    void ShowButton(bool shown, bool harvests = false) {
        button_->ButtonInteract->GetObject().SetActive(shown);
        button_->ButtonHarvest->GetObject().SetActive(harvests);
        button_->Background->SetActive(shown);
    }
    void Show(const Icon& icon, const std::string& word) {
        button_->ImageIcon->GetObject().SetActive(true);
        button_->ImageIcon->Sprite(icon);
        button_->ShadowTextInteract->SetActive(true);
        button_->TextInteract->Value(word);
        // Clears what a ladder may have left visible. LadderProcessor turns it on again, and so
        // must do that after this call.
        button_->HowToClimb->SetActive(false);
    }

    IInteractingIconBase& icons_ = Need();
    InteractType type_;
    std::string word_;
    InteractLinkableButton* button_ = nullptr;
};

struct LootProcessor final : AButtonProcessor {
    LootProcessor() : AButtonProcessor(InteractType::Loot, "Collect") {}
};
REGISTER_SERVICE(LootProcessor)

struct PlacementProcessor final : AButtonProcessor {
    PlacementProcessor() : AButtonProcessor(InteractType::Placement, "Build") {}
};
REGISTER_SERVICE(PlacementProcessor)

struct StationProcessor final : AButtonProcessor {
    StationProcessor() : AButtonProcessor(InteractType::Station, "Open") {}
};
REGISTER_SERVICE(StationProcessor)

struct UsableProcessor final : AButtonProcessor {
    UsableProcessor() : AButtonProcessor(InteractType::Usable) {}

protected:
    std::string Word(const IInteractParameters& parameters) const override {
        // The cast is to a reference, so parameters of another class throw std::bad_cast instead
        // of giving null. The same holds for the other casts of parameters here.
        auto& thing = dynamic_cast<const UsableInteractParameters&>(parameters);
        // An object in use shows "Stop" even if it has a Deed. Otherwise its own Deed is shown,
        // and "Use" is the fallback for an empty one.
        return thing.Used ? "Stop" : !thing.Deed.empty() ? thing.Deed : "Use";
    }
};
REGISTER_SERVICE(UsableProcessor)

struct PlacedObjectProcessor final : AButtonProcessor {
    PlacedObjectProcessor() : AButtonProcessor(InteractType::PlacedObject, "Edit place") {}
};
REGISTER_SERVICE(PlacedObjectProcessor)

struct ChestProcessor final : AButtonProcessor {
    ChestProcessor() : AButtonProcessor(InteractType::Chest, "Open") {}
};
REGISTER_SERVICE(ChestProcessor)

struct NoteProcessor final : AButtonProcessor {
    NoteProcessor() : AButtonProcessor(InteractType::Note, "Read") {}
    void ProcessInteractSuccess(const IInteractParameters&) override {
        ShowButton(true);
        // Borrows the icon of Usable, where the base class would look one up for Note.
        Show(icons_.Get(InteractType::Usable), word_);
    }
};
REGISTER_SERVICE(NoteProcessor)

/// The player harvests with the tool in hand, using the attack button. This button does the same.
struct ResourceProcessor final : AButtonProcessor {
    ResourceProcessor() : AButtonProcessor(InteractType::Resource) {}
    void ProcessInteractSuccess(const IInteractParameters& parameters) override { ShowTool(parameters, "Harvest"); }
    // Unlike in the base class, a failure keeps the harvest button and the icon, so the player
    // sees which tool is required.
    void ProcessInteractFail(const IInteractParameters& parameters) override { ShowTool(parameters, "No Tool"); }

private:
    void ShowTool(const IInteractParameters& parameters, const std::string& word) {
        ShowButton(false, true);
        Show(objects_.GetIconObject(dynamic_cast<const ResourceInteractParameters&>(parameters).ToolTypeRequired),
             word);
    }

    IIconsDatabase& objects_ = Need();
};
REGISTER_SERVICE(ResourceProcessor)

struct DoorProcessor final : AButtonProcessor {
    DoorProcessor() : AButtonProcessor(InteractType::Door) {}

protected:
    std::string Word(const IInteractParameters& parameters) const override {
        auto& door = dynamic_cast<const DoorInteractParameters&>(parameters);
        // Locked is tested first, so a locked door offers "Unlock" whatever Opened says.
        return door.Locked ? "Unlock" : door.Opened ? "Close" : "Open";
    }
};
REGISTER_SERVICE(DoorProcessor)

/// There is no button while the container is searched, or once it is empty.
struct DropContainerProcessor final : AButtonProcessor {
    DropContainerProcessor() : AButtonProcessor(InteractType::DropContainer) {}
    void ProcessInteractSuccess(const IInteractParameters& parameters) override {
        auto& container = dynamic_cast<const DropContainerInteractParameters&>(parameters);
        bool offers = !container.IsBeingInspected && !container.IsEmpty;
        // The order of the tests matters. An empty container is "Empty" even if it was inspected,
        // and an inspected one with content is "Open". For the rest, the word is "Inspect", or
        // blank while someone is searching it.
        const char* word = container.IsEmpty ? "Empty" : container.IsInspected ? "Open" : offers ? "Inspect" : "";
        Show(icons_.GetAimable(InteractType::Usable), word);
        ShowButton(offers);
        // Has to follow Show, which always turns the icon on. An empty container thus keeps its
        // word but has neither icon nor button.
        button_->ImageIcon->GetObject().SetActive(offers);
    }
};
REGISTER_SERVICE(DropContainerProcessor)

/// The text changes as soon as the player gets on or off the ladder.
struct LadderProcessor final : AButtonProcessor, Object, IOnLadderListener, IOnLadderRemovedListener {
    LadderProcessor() : AButtonProcessor(InteractType::Ladder) {}
    void ProcessInteractSuccess(const IInteractParameters& parameters) override {
        AButtonProcessor::ProcessInteractSuccess(parameters);
        // Has to come after the base method, whose call of Show hides this part.
        button_->HowToClimb->SetActive(game_.playerEntity()->hasOnLadder());
        // Replaces the previous subscription, so that repeated successes do not add up to several
        // listeners.
        listening_ = game_.playerEntity()->Listen(*this);
    }
    void ProcessInteractFail(const IInteractParameters&) override { listening_ = {}; }
    void OnOnLadder(GameEntity&, Uid) override { Update("Drop", true); }
    void OnOnLadderRemoved(GameEntity&) override { Update("Climb", false); }

protected:
    std::string Word(const IInteractParameters&) const override {
        return game_.playerEntity()->hasOnLadder() ? "Drop" : "Climb";
    }

private:
    void Update(const std::string& word, bool isOnLadder) {
        // The subscription can outlast the focus, because a change to another object or to none
        // does not call this processor. Without the check, getting off the ladder would write
        // "Climb" over the word of another object.
        if (!button_->Shows(type_)) return;
        button_->TextInteract->Value(word);
        button_->HowToClimb->SetActive(isOnLadder);
    }

    GameContext& game_ = Need();
    Subscription listening_;
};
REGISTER_SERVICE(LadderProcessor)

// --- the name ---

class ATextProcessor : public Implements<IInteractTextProcessor> {
public:
    // One text processor can serve several types, whereas a button processor has exactly one.
    bool CanProcess(const InteractInfo& info) const override {
        return std::ranges::find(types_, info.Type) != types_.end();
    }
    void Configure(InteractLinkableText& text) override { text_ = &text; }
    void ProcessInteractSuccess(const IInteractParameters& parameters) override { Write(Name(parameters)); }
    // The name appears whether or not the interaction is possible. Processors that want to give a
    // reason override this.
    void ProcessInteractFail(const IInteractParameters& parameters) override { Write(Name(parameters)); }

protected:
    explicit ATextProcessor(std::vector<InteractType> types, std::string name = {})
        : types_(std::move(types)), name_(std::move(name)) {}
    virtual std::string Name(const IInteractParameters&) const { return name_; }
    void Write(const std::string& text) {
        text_->Text->Value(text);
        // An empty name also hides the frame, so that no empty box remains.
        text_->ShadowText->SetActive(!text.empty());
    }

private:
    std::vector<InteractType> types_;
    std::string name_;
    InteractLinkableText* text_ = nullptr;
};

/// For objects that have their own name.
class ATitleProcessor : public ATextProcessor {
protected:
    explicit ATitleProcessor(std::vector<InteractType> types) : ATextProcessor(std::move(types)) {}
    std::string Name(const IInteractParameters& parameters) const override {
        // Needs parameters that implement IObjectTypeInteractParameters, so a type may be given to
        // this class only if its parameters do.
        return texts_.GetLocalization(dynamic_cast<const IObjectTypeInteractParameters&>(parameters).GetObjectType())
            .title;
    }

private:
    IObjectLocalizer& texts_ = Need();
};

struct LootOrResourceProcessor final : ATitleProcessor {
    LootOrResourceProcessor() : ATitleProcessor({InteractType::Loot, InteractType::Resource}) {}
};
REGISTER_SERVICE(LootOrResourceProcessor)

struct StationTextProcessor final : ATitleProcessor {
    StationTextProcessor() : ATitleProcessor({InteractType::Station}) {}
};
REGISTER_SERVICE(StationTextProcessor)

struct PlacedObjectTextProcessor final : ATitleProcessor {
    PlacedObjectTextProcessor() : ATitleProcessor({InteractType::PlacedObject}) {}
    void ProcessInteractFail(const IInteractParameters& parameters) override {
        const GameEntity* thing = game_.GetEntityWithUid(parameters.GetInteractedObjectUid());
        // An object without a Place, or a uid without an entity, counts as not built. A "Table"
        // then reads "Table: cannot be moved"; with a Place it reads "Table: move what is on it
        // first".
        bool isBuilt = thing && thing->hasPlace();
        Write(Name(parameters) + (isBuilt ? ": move what is on it first" : ": cannot be moved"));
    }

private:
    GameContext& game_ = Need();
};
REGISTER_SERVICE(PlacedObjectTextProcessor)

struct UsableTextProcessor final : ATextProcessor {
    // Covers notes as well, so the info of a Note must also carry UsableInteractParameters, or the
    // cast in Name throws.
    UsableTextProcessor() : ATextProcessor({InteractType::Usable, InteractType::Note}) {}

protected:
    std::string Name(const IInteractParameters& parameters) const override {
        return dynamic_cast<const UsableInteractParameters&>(parameters).Name;
    }
};
REGISTER_SERVICE(UsableTextProcessor)

struct DoorTextProcessor final : ATextProcessor {
    DoorTextProcessor() : ATextProcessor({InteractType::Door}, "Door") {}
};
REGISTER_SERVICE(DoorTextProcessor)

struct ChestTextProcessor final : ATextProcessor {
    // The text processors here leave out Placement, DropContainer and Ladder, although those types
    // have a button. If no other processor accepts them, the name view resets itself.
    ChestTextProcessor() : ATextProcessor({InteractType::Chest}, "Chest") {}
};
REGISTER_SERVICE(ChestTextProcessor)

} // namespace
