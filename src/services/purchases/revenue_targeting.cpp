/*
 * Remembers in the preferences whether the player has paid and shows parts of views accordingly.
 * The holder loads and stores the type, the service changes it on completed purchases and on the
 * tutorial's end, and the manager applies it to marked fields. The holder must be initialized
 * first: until then its type is `None`, which the service would replace with `NonPaying`, even
 * over a stored `Paying`. The manager reads the type only in `Initialize`, so a later change needs
 * another call.
 */
#include "services/purchases/revenue_targeting.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/scene/scene_object.h"
#include "services/purchases/purchases.h"

static constexpr const char* RevenueTargetingPlayerTypeKey = "RevenueTargetingPlayerType";

void RevenueTargetingHolder::Initialize() {
    int type = playerPrefs_.GetValue(RevenueTargetingPlayerTypeKey, 0);
    bool isKnown = !EnumOf<ERevenueTargetingType>().NameOf(type).empty(); // the preferences may contain any number
    type_ = isKnown ? static_cast<ERevenueTargetingType>(type) : ERevenueTargetingType::None;
}

void RevenueTargetingHolder::SetPlayerType(ERevenueTargetingType type) {
    playerPrefs_.SetValue(RevenueTargetingPlayerTypeKey, static_cast<int>(type));
    playerPrefs_.Save();
    type_ = type;
}

void RevenueTargetingService::Initialize() {
    subscriptions_ += bus_.Subscribe<SignalInAppPurchase>([this](const SignalInAppPurchase& signal) {
        if (signal.State == EPurchaseState::Complete) revenue_.SetPlayerType(ERevenueTargetingType::Paying);
    });
    subscriptions_ += tutorialService_.OnCompleted([this] { TryNonPaying(); });
    TryNonPaying();
}

// Changes only an unknown type, so the end of the tutorial cannot undo a payment.
void RevenueTargetingService::TryNonPaying() {
    if (revenue_.Type() == ERevenueTargetingType::None) revenue_.SetPlayerType(ERevenueTargetingType::NonPaying);
}

void RevenueTargetingVisibilityUiManager::Initialize() {
    uint32_t player = RevenueTargetingMark << static_cast<int>(revenue_.Type());
    // 7 is binary 111, one bit for each of the three types. A fourth type would need 15.
    uint32_t all = RevenueTargetingMark * 7;
    for (IRevenueTargetingUiVisibility* visibility : uiVisibilities_) {
        auto& view = dynamic_cast<Component&>(*visibility);
        const ComponentType& type = *ComponentType::Of(view);
        for (const Field& field : type.fields().fields) {
            if (!(field.marks & all)) continue;
            auto reference = static_cast<const RefInfo*>(field.type().extra);
            // The cast to `const void*` gives the start of the whole view object, from which the
            // field is located.
            SceneObject* object = reference ? reference->object(field.In(dynamic_cast<const void*>(&view))) : nullptr;
            if (!object)
                throw std::invalid_argument(
                    Format("InvisibleByRevenueTargeting can be applied only to scene objects, current object: {0}",
                           type.name));
            object->SetActive(field.marks & player);
        }
    }
}

REGISTER_SERVICE(RevenueTargetingHolder)
REGISTER_SERVICE(RevenueTargetingService)
REGISTER_SERVICE(RevenueTargetingVisibilityUiManager)
