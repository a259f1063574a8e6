/*
 * Gives the notes of a location their entities, offers them to the player and shows the chosen
 * one. At setup each note that lies open is linked to a new entity. When that entity is used, it
 * is flagged as opened and its uid travels in a signal, whose system hands the uid to the window's
 * controller and opens the window.
 */
#include "places/notes.h"

#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "interaction/interact_parameters.h"
#include "interaction/interact_system.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/screen/progress_windows.h"
#include "model/signal.h"
#include "model/systems/command_system.h"
#include "world/game_extensions.h"
#include "world/locale.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

struct NoteWindow;

REGISTER_COMPONENT_AS(WorldNoteView, NoteView)
REGISTER_COMPONENT(NoteInQuestView)

std::string ANoteView::GetText(std::string_view lang) const {
    // The wanted language is tried on the whole list before the default one, and the first match
    // wins. With texts in "en" and "de", a request for "DE" is met in the first pass, while one
    // for "fr" has to wait for the second.
    for (std::string_view wanted : {lang, Locale::Default})
        for (auto& value : localization)
            if (SameIgnoringCase(value.lang, wanted)) return value.text;
    Log::Error("[ANoteView] No text for lang {0}", lang);
    return "[no text]";
}

namespace {

using M = SignalMatcher;

struct ConfigureNoteOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        if (auto location = location_.Value())
            for (ANoteView* view : Present(location->Notes())) {
                auto* ofMission = dynamic_cast<NoteInQuestView*>(view);
                // This must come before the next line: LiesOpen of a mission's note reads the
                // collider, so a known note would otherwise get no entity here.
                if (ofMission && IsKnownHere(game_, *view)) ofMission->collider->Enabled(true);
                if (view->LiesOpen()) Link(GameExtensions::CreateNote(game_, Location()), *view);
            }
    }

    IGameLocationViewHolder& location_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureNoteOnLocationSystem)

struct InteractingNoteFilterSystem final : AInteractingFilterSystem {
    bool Offer(GameEntity& object) override {
        if (!object.isNote()) return false;
        auto* view = ViewOf<const ANoteView>(&object);
        return Mark<UsableInteractParameters>(object, InteractType::Note, false, view ? view->name : std::string());
    }
};
REGISTER_GAME_SYSTEM(InteractingNoteFilterSystem)

struct NoteInteractedSystem final : AOpenInteractedSystem {
    bool IsOfKind(const GameEntity& object) const override { return object.isNote(); }
    bool WorksWhileSwimming() const override { return true; }
    void Open(GameEntity& note, Uid uid) override {
        note.isOpened(true);
        signal_.CreateEntity().AddSignalIOpenNote(uid);
    }
};
REGISTER_GAME_SYSTEM(NoteInteractedSystem)

struct SignalIOpenNoteSystem final : ACommandSystem<M::SignalIOpenNote> {
    void CarryOut(SignalEntity& signal) override {
        // The controller gets the uid first, so that it is there when the window opens.
        window_.SetNoteUid(signal.signalIOpenNote().NoteUid);
        OpenWindow<NoteWindow>(bus_, EWindowLayer::Local);
    }

    SignalBus& bus_ = Need();
    INoteViewController& window_ = Need();
};
REGISTER_GAME_SYSTEM(SignalIOpenNoteSystem)

} // namespace
