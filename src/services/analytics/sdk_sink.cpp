/*
 * Translates analytic signals and control events into events of the analytics SDK, with their
 * parameters as JSON, and finished purchases into its revenue reports. Each handler picks out the
 * signals it knows and ignores the rest. MobileAnalyticsInitializer creates the handlers of a
 * scene from the services it needs, and MobileAnalyticsServiceInstaller binds it. Apart from them,
 * LoggerSetMobileAnalyticsId asks the SDK once for the device ID and hands it to the log server.
 */
#include "services/analytics/sdk_sink.h"

#include "engine/log/log.h"
#include "engine/scene/scene_object.h"
#include "model/signals/missions.h"
#include "model/signals/progress.h"
#include "services/analytics/analytics_installers.h"
#include "services/logging/gelf_logger.h"
#include "services/purchases/purchases.h"

void MobileAnalyticsEventHandler::SendEvent(const std::string& event, const EventParameters& parameters) {
    Log::Info("[Mobile Analytics] Send event: {0}", event);
    for (auto& [name, value] : parameters) Log::Info("Param, key: {0}, value: {1}", name, value);
    sdk_.ReportEvent(event, parameters.ToJson());
}

// --- purchases ---

namespace {

// In the store's format.
struct Receipt {
    // Payload is itself JSON kept as text, so it needs a parse of its own.
    std::string Store, TransactionID, Payload;
    FIELDS(Receipt, Store, TransactionID, Payload)
};
struct PayloadAndroid {
    std::string Json, Signature;
    FIELDS(PayloadAndroid, Json, Signature)
};

// Gives nothing for an empty or unreadable receipt. The purchase is then still reported, only
// without its receipt.
std::optional<RevenueReceipt> ReadReceipt(const std::string& text) {
    if (text.empty()) return std::nullopt;
    try {
        auto receipt = FromJson<Receipt>(Json::Parse(text), "receipt", false);
        // The second parse, for the JSON inside the payload. A DataError from either parse ends in
        // the same catch.
        auto payload = FromJson<PayloadAndroid>(Json::Parse(receipt.Payload), "receipt", false);
        return RevenueReceipt{payload.Json, payload.Signature, {}};
    } catch (const DataError&) {
        return std::nullopt;
    }
}

} // namespace

void MobileAnalyticsRevenueHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* purchase = signal.As<SignalInAppPurchase>();
    // Revenue counts only when the purchase is both complete and validated, so the earlier states
    // of the same purchase add nothing.
    if (!purchase || purchase->State != EPurchaseState::Complete || !purchase->IsValidated) return;
    if (purchase->FailureReason && purchase->FailureReason->reason == EStorePurchaseFailure::UserCancelled) return;
    // Logs the exception instead of throwing it, so that a signal without a product does not
    // disturb whoever sent it.
    if (!purchase->Product)
        return Log::Exception(std::invalid_argument("SignalInAppPurchase should contain field with type StoreProduct"));
    const StoreProduct& product = *purchase->Product;
    // Subscriptions are not reported as revenue here.
    if (product.type == EStoreProductType::Subscription) return;
    // The quantity is fixed at 1, so each signal stands for one piece of the product.
    sdk_.ReportRevenue({product.price, product.currency, 1, product.id, ReadReceipt(product.receipt), {}});
}

// --- controls, windows, settings ---

void MobileAnalyticsUiHandler::SendButtonClickEvent(const std::string& key, bool applyPreviousWindowsNames) {
    Log::Info("[MobileAnalyticsUiHandler] Send event, button: {0}", key);
    Send(Json::Object({{"button", key}}), applyPreviousWindowsNames);
}

void MobileAnalyticsUiHandler::SendChangeToggleEvent(const std::string& key, bool isOn,
                                                     bool applyPreviousWindowsNames) {
    Log::Info("[MobileAnalyticsUiHandler] Send event, toggle: {0}, is on: {1}", key, isOn);
    Send(Json::Object({{"toggle", key}, {"isOn", isOn}}), applyPreviousWindowsNames);
}

void MobileAnalyticsUiHandler::Send(Json parameters, bool applyPreviousWindowsNames) {
    // Added last, to the parameters of either kind of control, so both carry the windows under the
    // same key.
    if (applyPreviousWindowsNames) parameters.Set("windows", GetWindowNamesInQueue());
    sdk_.ReportEvent("ui", std::move(parameters));
}

void MobileAnalyticsViewHandler::HandleSignal(const AnalyticSignal& signal) {
    if (auto* active = signal.As<SignalActiveWindow>()) {
        Log::Info("[MobileAnalyticsViewHandler] Open window {0}", active->Window->Name());
        sdk_.ReportEvent("openview", Json::Object({{"view", active->Window->Name()}}));
    } else if (auto* closed = signal.As<SignalCloseWindow>()) {
        Log::Info("[MobileAnalyticsViewHandler] Close window {0}", closed->Window->Name());
        sdk_.ReportEvent("closeview", Json::Object({{"view", closed->Window->Name()}}));
    }
}

void MobileAnalyticsSaveSettingsHandler::PublishEvent(const std::string& parameter, float value) {
    Log::Info("[MobileAnalyticsSaveSettingsHandler] Settings, parameter: {0}, value: {1}", parameter, value);
    sdk_.ReportEvent("settings", Json::Object({{"parameter", parameter}, {"value", value}}));
}

// --- ads, balance, missions ---

void MobileAnalyticsAdHandler::PublishEvent(EAdState adState, EventParameters segment, std::optional<double> duration) {
    if (duration) segment.Add("duration", *duration);
    // A completed video sends two events: this one without parameters, and then the general "ad"
    // event. Find is dereferenced without a check because AbstractAdHandler puts "type" into each
    // segment.
    if (adState == EAdState::Complete && *segment.Find("type") == EventValue("video"))
        sdk_.ReportEvent("ad.impression.vast", {});
    sdk_.ReportEvent("ad", segment.ToJson());
}

void MobileAnalyticsVirtualCurrencyBalanceHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* change = signal.As<SignalChangeVirtualCurrencyBalance>();
    // A change of zero is neither a gain nor a loss, so it has no event name.
    if (!change || change->Delta == 0) return;
    std::string currency = change->Currency == ECurrency::Coins ? "coins" : "sp";
    // The sign chooses the event: a Delta of -50 in Coins gives "coins.spent". The amount itself
    // is not sent, only the source.
    sdk_.ReportEvent(currency + (change->Delta > 0 ? ".gained" : ".spent"),
                     Json::Object({{"source", change->Source.Name}}));
}

/// The first ten letters of the English title. Empty if there is none.
template <class Texts>
static std::string ShortTitle(const Texts* texts) {
    if (!texts) return "";
    // Looks for the English text whatever language the player uses, so the reports stay
    // comparable.
    auto english = std::ranges::find(texts->values, "EN", [](auto& value) -> std::string_view { return value.lang; });
    if (english == texts->values.end()) return "";
    const std::string& title = english->title;
    size_t end = 0;
    // Counts only bytes that begin a UTF-8 character, so a letter of several bytes counts once and
    // is never cut in half. The loop stops at the start of the eleventh: "Find the old key" gives
    // "Find the o". A shorter title is kept whole.
    for (int letters = 0; end < title.size(); end++)
        if ((title[end] & 0xC0) != 0x80 && ++letters > 10) break;
    return title.substr(0, end);
}

void MobileAnalyticsQuestStepHandler::HandleSignal(const AnalyticSignal& signal) {
    auto* step = signal.As<SignalQuestStepComplete>();
    if (!step) return;
    // Without texts or an English title the name stays empty, and the index alone identifies the
    // quest, as in "q1-".
    auto quest = texts_ ? ShortTitle(texts_->GetQuest(step->missionId, step->questIndex)) : "";
    auto title = texts_ ? ShortTitle(texts_->GetQuestStep(step->missionId, step->questIndex, step->stepIndex)) : "";
    Json steps =
        Json::Object({{Format("q{0}-{1}", step->questIndex, quest), Format("s{0}-{1}", step->stepIndex, title)}});
    // The objects are nested from the inside out: mission type, mission, quest, step. Quest 1
    // "Find the old key" with step 2 "Open the door" gives "q1-Find the o" with the value "s2-Open
    // the d" at the innermost level.
    Json missions = Json::Object({{NameOf(step->missionId), std::move(steps)}});
    sdk_.ReportEvent("game.funnel", Json::Object({{ToLower(NameOf(step->missionType)), std::move(missions)}}));
}

// --- the service of a scene ---

namespace {

class MobileAnalyticsInitializer final : public AbstractAnalytic {
private:
    void AddHandlers() override {
        AddHandler<MobileAnalyticsEventHandler>(sdk_);
        AddHandler<MobileAnalyticsRevenueHandler>(sdk_);
        AddHandler<MobileAnalyticsUiHandler>(sdk_, windows_, timers_);
        AddHandler<MobileAnalyticsAdHandler>(sdk_);
        AddHandler<MobileAnalyticsViewHandler>(sdk_);
        AddHandler<MobileAnalyticsUpdateUsernameHandler>(sdk_);
        AddHandler<MobileAnalyticsQuestStepHandler>(sdk_, texts_);
        AddHandler<MobileAnalyticsVirtualCurrencyBalanceHandler>(sdk_);
        // These are the two signals that MobileAnalyticsViewHandler reacts to, both registered for
        // the Local layer.
        AddCustomSignalType<SignalActiveWindow>(EWindowLayer::Local);
        AddCustomSignalType<SignalCloseWindow>(EWindowLayer::Local);
    }
    IWindowsController& windows_ = Need();
    IAnalyticsSdk& sdk_ = Need();
    // A pointer, unlike its neighbours, because a scene may have no mission texts. The quest
    // handler copes with null.
    IMissionLocalizationBase* texts_ = Need();
    Timers& timers_ = Need();
};

/// Asks the SDK for its ID of this device, and passes it to the log server.
class LoggerSetMobileAnalyticsId final {
public:
    // The callback captures the SDK and the logger but not this object, so it does not matter if
    // the answer comes before the constructor has finished. On an error, neither the event nor the
    // logger gets an ID. The logger may be null.
    LoggerSetMobileAnalyticsId(IAnalyticsSdk& sdk, IGelfLogger* logger)
        : answer_(sdk.RequestDeviceId([&sdk, logger](const std::string& id, const std::string& error) {
              if (!error.empty()) return Log::Error("[MobileAnalyticsInstaller] {0}", error);
              sdk.ReportEvent("user", Json::Object({{"device_id", id}}));
              if (logger) logger->SetAnalyticsDeviceId(id);
          })) {}

private:
    // Holds on to the request for as long as this object lives.
    Subscription answer_;
};

class MobileAnalyticsInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        // No code here asks for this object, because its work is done in its constructor. NonLazy
        // has it created all the same.
        container.Bind<LoggerSetMobileAnalyticsId>().AsSingle().NonLazy();
    }
};
REGISTER_COMPONENT(MobileAnalyticsInstaller)

} // namespace

void MobileAnalyticsServiceInstaller::Install(Container& container) {
    container.BindInterfacesTo<MobileAnalyticsInitializer>().AsSingle().InitOrder(-10);
}
