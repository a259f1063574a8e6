// The window in which the player reads a note.

#include "engine/audio/ui_sounds.h"
#include "engine/canvas/controls.h"
#include "engine/container/named_services.h"
#include "engine/device/device.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "items/icons.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/screen/progress_windows.h"
#include "places/notes.h"
#include "world/locale.h"
#include "world/scene_link.h"

namespace {

/// Called "NoteView" in files. The note in the world is a `WorldNoteView`.
class NotePanelView final : public Extends<UiView, IVzUiSoundPlayable> {
public:
    Ref<Text> textDescription;
    Ref<Button> buttonClose;
    Ref<Image> imageBackground;
    Ref<SceneObject> bloodSmall, bloodMedium, bloodHuge;
    Color ink, chalk;

    // Slate takes the chalk colour and every other paper the ink. At most one of the three blood
    // objects is active, because each is compared with the same value; a value that matches none
    // turns all three off.
    void Set(ENoteBackType paper, ENoteBloodType blood) {
        imageBackground->Sprite(papers_->GetNoteBack(paper));
        textDescription->Color(paper == ENoteBackType::Slate ? chalk : ink);
        bloodSmall->SetActive(blood == ENoteBloodType::Small);
        bloodMedium->SetActive(blood == ENoteBloodType::Medium);
        bloodHuge->SetActive(blood == ENoteBloodType::High);
    }
    DERIVED_FIELDS(NotePanelView, UiView, (textDescription, Part()), (buttonClose, Part(), UiSound()),
                   (imageBackground, Part()), (bloodSmall, Required()), (bloodMedium, Required()),
                   (bloodHuge, Required()), ink, chalk)

private:
    Needed<INoteBackImageBase> papers_{this};
};
REGISTER_COMPONENT_AS(NoteView, NotePanelView)

class NoteViewController final : public Extends<UiController<NotePanelView>, INoteViewController, IInitializable> {
public:
    explicit NoteViewController(IDevice& device) : locale_(device) {}
    void Initialize() override {
        pressed_ = View().buttonClose->onClick.Add([this] { Close(); });
    }
    // Call this before the window is shown, because `OnShow` looks the note up by this uid.
    // Keeping the uid and not a pointer means that the entity is looked up afresh on showing and
    // again on closing.
    void SetNoteUid(Uid note) override { noteUid_ = note; }

protected:
    void OnShow() override {
        // Without a view for this uid, the panel is left untouched.
        auto* paper = ViewOf<ANoteView>(game_.GetEntityWithUid(noteUid_));
        if (!paper) return;
        View().Set(paper->uiBackType, paper->uiBlood);
        // The language is asked for on each showing, so the text follows the one that is current
        // then.
        View().textDescription->Value(paper->GetText(locale_.Current()));
    }

private:
    /// Tells other systems that the player has read the note.
    void Close() {
        // The note may be gone by now. Its flags are then skipped, but the window still closes.
        if (GameEntity* note = game_.GetEntityWithUid(noteUid_)) {
            note->isOpened(false);
            note->isInspected(true);
        }
        CloseWindow(bus_, EWindowLayer::Local);
    }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    Locale locale_;
    Uid noteUid_;
    Subscription pressed_;
};
REGISTER_UI(NoteViewController)

} // namespace

// Outside the unnamed namespace, because other files open it by its class.
struct NoteWindow final : WindowBase, IPopUp {
    // The controller is given by name, as a string, so renaming the class means changing this text
    // and the registration together.
    NoteWindow() : WindowBase("Note", {"NoteViewController"}) {}
};
REGISTER_UI(NoteWindow)
