// Messages to the player during a step.
#include "engine/input/input.h"
#include "engine/localization/localizer.h"
#include "engine/signals/signal_bus.h"
#include "missions/actions/quest_params.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/screen/progress_windows.h"
#include "model/signals/prompts.h"

namespace {

// The key is turned into text when the action runs, not when the quest is loaded. The action only
// fires the signal and does not wait for the player to close the dialog.
struct DialogShowPreSa final : APreStepAction {
    ELocalizationKey descriptionLocKey{};
    DERIVED_FIELDS(DialogShowPreSa, APreStepAction, descriptionLocKey)

    void Run(QuestEntity&, Localizer& localizer, SignalBus& signalBus) {
        signalBus.Fire(SignalShowDialogPopup{localizer.ToLocString(descriptionLocKey), nullptr});
    }
};
REGISTER_QUEST_NODE(DialogShowPreSa)

// --- hints, which are shown for as long as the step says, or until another action hides them ---

class ATooltipPreSa : public APreStepAction {
public:
    float deltaCoorY = 0; // height above the usual position
    // Ignored if isPermanent is set.
    float showTime = 0;
    bool isPermanent = false;
    DERIVED_FIELDS(ATooltipPreSa, APreStepAction, deltaCoorY, showTime, isPermanent)

protected:
    // Shared by the hints below. The text goes to the controller first, and then the quest gets an
    // entry that hides it again. The controller is held by reference in that entry, so it must
    // outlive the quest's params.
    void Show(QuestEntity& quest, IQuestTooltipController& tooltip, const std::string& text,
              std::shared_ptr<const Sprite> icon = nullptr) const {
        tooltip.Show(text, isPermanent ? IQuestTooltipController::Permanent : showTime, deltaCoorY, std::move(icon));
        // Leave first removes an entry of the same name, which would call HideDescription and hide
        // the text that was shown just above. The existing entry does the same job for the new
        // text. It also remains after a timed hint has run out, until HideTooltipPostSa or the end
        // of the quest removes it.
        if (!QuestParams::Has(quest, QuestParams::Tooltip)) // a hint that is shown already only changes its text
            QuestParams::Leave(quest, QuestParams::Tooltip, [&tooltip] { tooltip.HideDescription(); });
    }
};

/// Shows the title of the step.
struct ShowTooltipPreSa final : ATooltipPreSa {
    std::shared_ptr<const Sprite> sprite;
    DERIVED_FIELDS(ShowTooltipPreSa, ATooltipPreSa, sprite)
    std::string TaskName() const override { return "Show tooltip"; }

    // Must belong to a step, as the text is that step's title, made for the current input.
    void Run(QuestEntity& quest, IQuestTooltipController& tooltip, IMissionLocalizer& texts, Input& input) {
        Show(quest, tooltip, texts.GetStepTitle(*Step()).For(input), sprite);
    }
};
REGISTER_QUEST_NODE(ShowTooltipPreSa)

struct ShowTooltipWithTextPreSa final : ATooltipPreSa {
    // Passed on as it stands, without a lookup in the localizer.
    std::string text;
    DERIVED_FIELDS(ShowTooltipWithTextPreSa, ATooltipPreSa, text)

    void Run(QuestEntity& quest, IQuestTooltipController& tooltip) { Show(quest, tooltip, text); }
};
REGISTER_QUEST_NODE(ShowTooltipWithTextPreSa)

struct HideTooltipPostSa final : APostStepAction {
    std::string TaskName() const override { return "Hide tooltip"; }
    // Works for both kinds of hint, since they share one entry. If there is none, HideDescription
    // is not called.
    void Run(QuestEntity& quest) { QuestParams::Remove(quest, QuestParams::Tooltip); }
};
REGISTER_QUEST_NODE(HideTooltipPostSa)

} // namespace
