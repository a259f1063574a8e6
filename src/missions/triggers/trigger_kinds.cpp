/*
 * Decides when the trigger of a mission is completed: the player is near, the story has reached
 * the mission, or a note was closed. Each kind has a view, whose Params copies its settings into
 * an object for the trigger entity, and a provider that reads them back from there. A provider
 * serves all triggers of its kind, so what belongs to one trigger is kept on the entity. Zones and
 * the story are checked again and again in Execute, while notes are set up once in Init and then
 * wait for a callback. The library at the end finds the provider by the exact class of the view.
 */
#include "missions/triggers/trigger_kinds.h"
#include "model/component_text.h"

#include "engine/container/named_services.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "missions/mission_service.h"
#include "model/components/standard.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_trigger.h"
#include "model/systems/linked_entity_repository.h"
#include "world/game_extensions.h"
#include "world/location_parts.h"
#include "world/scene_views.h"
#include "world/tutorial_service.h"

REGISTER_COMPONENT(ZoneEnteredMt)
REGISTER_COMPONENT(StoryMt)
REGISTER_COMPONENT(NoteMt)
REGISTER_COMPONENT(RuralMailTrigger)

namespace {

// The cast is not checked. It holds because the parameters and the provider of a trigger are both
// chosen from the same view, so a provider may only ask for the Parameters of its own TriggerType.
// Do not keep the reference after the parameters of the trigger are replaced.
template <class TTrigger>
const typename TTrigger::Parameters& ParametersOf(const MissionTriggerEntity& trigger) {
    return static_cast<const typename TTrigger::Parameters&>(*trigger.missionTriggerParams());
}

/// Added beside the view of a note, and removed with it.
class NoteClosedListener final : public Component, public IOpenedRemovedListener {
public:
    // Stores the callback before it subscribes, so that OnOpenedRemoved cannot find it empty. A
    // second call replaces both the callback and the subscription.
    void Wait(GameEntity& note, std::function<void()> closed) {
        closed_ = std::move(closed);
        listening_ = note.Listen(*this);
    }
    void OnOpenedRemoved(GameEntity&) override { closed_(); }

private:
    std::function<void()> closed_;
    // Declared after the callback and therefore destroyed before it, so the subscription goes
    // first.
    Subscription listening_;
};

/// The base class for providers of triggers with a note.
class ANoteProvider : public Implements<IMissionTriggerProvider> {
public:
    explicit ANoteProvider(MissionTriggerContext& triggers) : missionTrigger_(triggers) {}

    // Waits for the note to be closed, which removes Opened from its entity. The view must already
    // be linked to an entity: otherwise an error is logged, and no listener is added that could
    // complete the trigger.
    void Init(MissionTriggerEntity& trigger) override {
        ANoteView& note = NoteOf(trigger);
        GameEntity* entity = note.LinkedEntity();
        if (!entity) return Log::Error("[MissionTrigger] The note {0} has no entity", note.GetObject().Path());
        // Captures the uid and not the entity, because the trigger may be gone by the time the
        // note is closed. The lambda also uses this provider, which must outlive the listener.
        note.GetObject().Add<NoteClosedListener>().Wait(*entity, [this, uid = trigger.uid()] {
            MissionTriggerEntity* waiting = missionTrigger_.GetEntityWithUid(uid);
            // The note can be closed more than once, and the mission can begin in another way in
            // the meantime. Neither may complete the trigger again.
            if (!waiting || waiting->isCompleted()) return;
            waiting->isCompleted(true);
            InitIfCompleted(*waiting); // now, not only at the next visit
        });
    }

protected:
    // Picks the note to wait for out of the parameters of the derived provider's own kind.
    virtual ANoteView& NoteOf(const MissionTriggerEntity& trigger) const = 0;

private:
    MissionTriggerContext& missionTrigger_;
};

} // namespace

// --- the player comes near ---

std::shared_ptr<const IMissionTriggerParams> ZoneEnteredMt::Params() const {
    auto parameters = std::make_shared<Parameters>();
    // The position is copied here, so a zone that moves later keeps its old centre until Params is
    // called again.
    parameters->Position = GetTransform().Position();
    parameters->Radius = radius;
    return parameters;
}

class ZoneEnteredMt::Provider final : public Implements<IMissionTriggerProvider> {
public:
    explicit Provider(GameContext& game) : game_(game) {}
    const std::type_info& TriggerType() const override { return typeid(ZoneEnteredMt); }
    // Without a player or a position the trigger stays as it is. Squares are compared to avoid a
    // root, and the edge counts as inside: with a radius of 5, a player 3 away on one axis and 4
    // on another gives 9 + 16 = 25, which completes the trigger.
    void Execute(MissionTriggerEntity& trigger) override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasPosition()) return;
        auto& zone = ParametersOf<ZoneEnteredMt>(trigger);
        trigger.isCompleted((player->position() - zone.Position).SqrMagnitude() <= zone.Radius * zone.Radius);
    }

private:
    GameContext& game_;
};
REGISTER_SERVICE(ZoneEnteredMt::Provider)

// --- the story continues ---

class StoryMt::Provider final : public Implements<IMissionTriggerProvider> {
public:
    const std::type_info& TriggerType() const override { return typeid(StoryMt); }
    // Keeps the marker hidden from players without a mission, as that case needs a distance above
    // 0. During a mission only a player at exactly the position of the trigger would pass the
    // test.
    float MarkerDistance() const override { return 0; }
    void Execute(MissionTriggerEntity& trigger) override {
        // Until the tutorial is completed the trigger is left alone. After that it is completed as
        // soon as the next mission of the story is its own.
        if (tutorialService_.IsTutorialCompleted()) trigger.isCompleted(missions_.NextOfStory() == trigger.missionId());
    }

private:
    ITutorialService& tutorialService_ = Need();
    IMissionService& missions_ = Need();
};
REGISTER_SERVICE(StoryMt::Provider)

// --- the player reads a note ---

std::shared_ptr<const IMissionTriggerParams> NoteMt::Params() const {
    auto parameters = std::make_shared<Parameters>();
    parameters->NoteView = noteView;
    return parameters;
}

class NoteMt::Provider final : public ANoteProvider {
public:
    explicit Provider(MissionTriggerContext& triggers) : ANoteProvider(triggers) {}
    const std::type_info& TriggerType() const override { return typeid(NoteMt); }

protected:
    ANoteView& NoteOf(const MissionTriggerEntity& trigger) const override {
        return *ParametersOf<NoteMt>(trigger).NoteView;
    }
};
REGISTER_SERVICE(NoteMt::Provider)

// --- a note leads to others ---

std::shared_ptr<const IMissionTriggerParams> RuralMailTrigger::Params() const {
    auto parameters = std::make_shared<Parameters>();
    parameters->NoteViewTrigger = noteViewTrigger;
    parameters->Notes = notes;
    return parameters;
}

// Besides waiting for its note, this provider reveals the others in InitIfCompleted. That runs
// when the note is closed, and again whenever the location is set up with the mission already
// discovered, so it must bear repeated calls.
class RuralMailTrigger::Provider final : public ANoteProvider {
public:
    Provider(MissionTriggerContext& triggers, GameContext& game, ILinkedEntityRepository& linkedEntities,
             ILocationViewHolder& location)
        : ANoteProvider(triggers), game_(game), linkedEntities_(linkedEntities), location_(location) {}

    const std::type_info& TriggerType() const override { return typeid(RuralMailTrigger); }
    void InitIfCompleted(MissionTriggerEntity& trigger) override {
        for (NoteInQuestView* note : Present(ParametersOf<RuralMailTrigger>(trigger).Notes)) {
            // A linked note has been set up already. Without this check a repeated call would
            // create a second entity for it.
            if (note->LinkedEntity()) continue;
            note->collider->Enabled(true);
            // Creates the entity of the note in the current location and links the view to it.
            // That link is what the check above finds next time.
            LinkSceneView(*note, GameExtensions::CreateNote(game_, location_.Value()->LocationUid()), game_,
                          linkedEntities_);
        }
    }

protected:
    ANoteView& NoteOf(const MissionTriggerEntity& trigger) const override {
        return *ParametersOf<RuralMailTrigger>(trigger).NoteViewTrigger;
    }

private:
    GameContext& game_;
    ILinkedEntityRepository& linkedEntities_;
    ILocationViewHolder& location_;
};
REGISTER_SERVICE(RuralMailTrigger::Provider)

// --- finds the provider for each trigger ---

namespace {

class MissionTriggerProvidersLibrary final : public Implements<IMissionTriggerProvidersLibrary> {
public:
    explicit MissionTriggerProvidersLibrary(std::vector<IMissionTriggerProvider*> providers) {
        // Two providers for one class would make the choice depend on their order, so the second
        // one throws while the library is being built.
        for (IMissionTriggerProvider* provider : providers)
            if (!providers_.emplace(provider->TriggerType(), provider).second)
                throw std::invalid_argument(std::string("Two providers for the trigger ") +
                                            provider->TriggerType().name());
    }
    IMissionTriggerProvider& Get(const AMissionTrigger& missionTrigger) const override {
        // Gives the class of the object itself, not AMissionTrigger. A class derived from a known
        // kind would need its own provider.
        auto found = providers_.find(typeid(missionTrigger));
        if (found == providers_.end())
            throw std::invalid_argument("[MissionTriggerProvidersLibrary] No provider for the trigger " +
                                        missionTrigger.GetObject().Path());
        return *found->second;
    }

private:
    std::map<std::type_index, IMissionTriggerProvider*> providers_;
};
REGISTER_MATCH_SERVICE(MissionTriggerProvidersLibrary)

} // namespace

// The variable exists for its initializer, which assigns the text function for providers at
// program start. Providers are then shown by the name of their trigger type.
[[maybe_unused]] static const auto providerText = textOf<IMissionTriggerProvider*> =
    [](IMissionTriggerProvider* const& provider) { return NameOf(provider->TriggerType()); };
