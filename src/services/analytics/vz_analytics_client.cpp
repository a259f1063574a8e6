/*
 * Keeps a connection to the maker's analytics server and offers the services that write to it.
 * Initialize connects; the server's handshake answer makes the client send the device's metrics to
 * begin a session, and the answer to that makes it ready. The services share one engine and encode
 * their messages themselves; purchase counts come over the same socket or over HTTP, as the
 * server's settings say. When the player leaves for long enough, a background timer hangs up, and
 * the main thread finishes the disconnection and reconnects on return.
 */
#include "services/analytics/vz_analytics_client.h"

#include "engine/container/container.h"
#include "engine/data/resources.h"
#include "engine/log/log.h"
#include "engine/log/printable.h"
#include "engine/scene/scene_object.h"
#include "engine/streams/pending.h"
#include "services/analytics/vz_analytics_wrapper.h"

namespace {

// --- messages ---

enum class VzAnalyticsHeader : uint8_t {
    Event = 3,
    SessionBegin = 5,
    // The values from here on follow from the order, 6 to 10. They are sent as the message's
    // header byte, so a new entry in the middle would change the numbers of those after it.
    SetMobileAnalyticsDeviceId,
    SetAdvertisementIdId,
    PurchaseTotalCount,
    PurchaseCountAsDictionary,
    VirtualBalance
};

struct SessionBeginResp {
    bool Success = false;
    std::string Error;
    FIELDS(SessionBeginResp, Success, Error)
};
struct PurchaseTotalCountResp {
    int16_t Count = 0;
    FIELDS(PurchaseTotalCountResp, Count)
};
// Has a reader of its own in AnalyticsExchangeManager, which builds the map entry by entry.
struct PurchaseCountAsDictionaryResp {
    std::map<std::string, int16_t> Counts;
    FIELDS(PurchaseCountAsDictionaryResp, Counts)
};

// Narrows the header to the single byte that is sent. A request without content leaves out
// `writeBody`, and the default writes nothing.
Request Message(
    VzAnalyticsHeader header, std::string_view name, std::function<void(ByteWriter&)> writeBody = [](ByteWriter&) {}) {
    return {static_cast<uint8_t>(header), name, std::move(writeBody)};
}

ExchangeManager AnalyticsExchangeManager() {
    // Starts with the readers of the session layer and adds those for analytics.
    ExchangeManager manager = SessionExchangeManager();
    manager.RegisterResponseReader<SessionBeginResp>(static_cast<uint8_t>(VzAnalyticsHeader::SessionBegin));
    manager.RegisterResponseReader<PurchaseTotalCountResp>(static_cast<uint8_t>(VzAnalyticsHeader::PurchaseTotalCount));
    manager.RegisterResponseReader(static_cast<uint8_t>(VzAnalyticsHeader::PurchaseCountAsDictionary),
                                   [](ByteReader& reader) {
                                       PurchaseCountAsDictionaryResp response;
                                       // The number of entries comes first, then each product ID
                                       // with its count. Zero or a negative number gives an empty
                                       // map.
                                       for (int left = reader.Read<int16_t>(); left > 0; left--) {
                                           // Read in a statement of its own: C++ does not fix the
                                           // order in which arguments are evaluated, and the ID
                                           // has to be read before the count.
                                           auto id = reader.Read<std::string>();
                                           if (!response.Counts.emplace(id, reader.Read<int16_t>()).second)
                                               throw std::invalid_argument(Format("Product {0} is counted twice", id));
                                       }
                                       return Boxed(response);
                                   });
    return manager;
}

/// The server's number for a type.
struct TypeNumber {
    uint8_t code;
    // The type's name for the error message if values of it cannot be sent, otherwise null.
    const char* refused = nullptr;
};
// One overload for each type an event value can hold. Only the type matters, the argument's value
// is ignored. A refused type has a number too, but WriteTagged throws before writing it.
constexpr TypeNumber NumberOf(std::monostate) { return {0, "Empty"}; }
constexpr TypeNumber NumberOf(bool) { return {3}; }
constexpr TypeNumber NumberOf(char16_t) { return {4}; }
constexpr TypeNumber NumberOf(int8_t) { return {5, "SByte"}; }
constexpr TypeNumber NumberOf(uint8_t) { return {6}; }
constexpr TypeNumber NumberOf(int16_t) { return {7}; }
constexpr TypeNumber NumberOf(uint16_t) { return {8, "UInt16"}; }
constexpr TypeNumber NumberOf(int32_t) { return {9}; }
constexpr TypeNumber NumberOf(uint32_t) { return {10, "UInt32"}; }
constexpr TypeNumber NumberOf(int64_t) { return {11}; }
constexpr TypeNumber NumberOf(uint64_t) { return {12, "UInt64"}; }
constexpr TypeNumber NumberOf(float) { return {13}; }
constexpr TypeNumber NumberOf(double) { return {14}; }
constexpr TypeNumber NumberOf(const Decimal&) { return {15}; }
constexpr TypeNumber NumberOf(std::chrono::system_clock::time_point) { return {16}; }
constexpr TypeNumber NumberOf(const std::string&) { return {18}; }

// Writes the type's number as one byte and then the value, so that the receiver knows how to read
// what follows. An int64_t of 5 becomes the byte 11 and then the 5.
void WriteTagged(ByteWriter& writer, const EventValue& value) {
    std::visit(
        [&](const auto& v) {
            using T = std::decay_t<decltype(v)>;
            constexpr bool isTime = std::is_same_v<T, std::chrono::system_clock::time_point>;
            auto [code, refused] = NumberOf(v);
            // Comes before the first write, so a refused value leaves no half-written entry of its
            // own.
            if (refused) throw std::out_of_range(Format("Cannot write object with type {0}", refused));
            writer.Write(code);
            // Times go as whole seconds since 1970. Rounding down, not towards zero, keeps times
            // before 1970 consistent: -1.5 seconds becomes -2. The test for monostate is there for
            // the compiler, since such a value has already been refused above.
            if constexpr (isTime)
                writer.Write(int64_t{std::chrono::floor<std::chrono::seconds>(v.time_since_epoch()).count()});
            else if constexpr (!std::is_same_v<T, std::monostate>) writer.Write(v);
        },
        static_cast<const EventValue::variant&>(value));
}

// --- the client's services ---

class EventVzService final : public IEventVzService {
public:
    explicit EventVzService(VzNetEngine& engine) : engine_(engine) {}
    void RecordEvent(const std::string& key, const EventParameters& segments) override {
        // The function that writes the body borrows `key` and `segments`, so it must not be kept
        // beyond this call.
        engine_.Send(Message(VzAnalyticsHeader::Event, "EventReq", [&](ByteWriter& writer) {
            // The number of segments is sent as one byte. Without this check, 256 segments would
            // be announced as 0, and the reader would lose its place in the message.
            if (segments.size() > 255)
                throw std::length_error(Format("Event {0} has too many segments: {1}", key, segments.size()));
            writer.Write(key);
            writer.Write(static_cast<uint8_t>(segments.size()));
            for (auto& [name, value] : segments) {
                writer.Write(name);
                WriteTagged(writer, value);
            }
        }));
    }

private:
    VzNetEngine& engine_;
};

// Notes changes of the player's properties by name. It has no engine, so nothing leaves the
// device.
class UserDetailsVzService final : public IUserDetailsVzService {
public:
    void SaveAsync() override {} // the server has no message for it
    void Set(const std::string& key, const EventValue& value) override { updates_[key] = {Operator::Set, value}; }
    void SetOnce(const std::string& key, const EventValue& value) override {
        updates_[key] = {Operator::SetOnce, value};
    }
    // The same operator as IncrementBy, with the amount 1.
    void Increment(const std::string& key) override { updates_[key] = {Operator::Inc, 1}; }
    void IncrementBy(const std::string& key, int64_t value) override { updates_[key] = {Operator::Inc, value}; }
    void Multiply(const std::string& key, int64_t value) override { updates_[key] = {Operator::Mul, value}; }
    void Max(const std::string& key, int64_t value) override { updates_[key] = {Operator::Max, value}; }
    void Min(const std::string& key, int64_t value) override { updates_[key] = {Operator::Min, value}; }

private:
    enum class Operator { Set, SetOnce, Inc, Mul, Max, Min };
    // Holds one entry for each property, so a later call replaces the earlier one, even if it is
    // of another kind.
    std::map<std::string, std::pair<Operator, EventValue>> updates_;
};

class BalanceVzService final : public IBalanceVzService {
public:
    explicit BalanceVzService(VzNetEngine& engine) : engine_(engine) {}
    void RecordChangeVirtualCurrencyBalance(const std::string& virtualCurrency, int64_t delta,
                                            const std::string& source, const std::string& sourceArgument) override {
        engine_.Send(Message(VzAnalyticsHeader::VirtualBalance, "VirtualBalanceReq", [&](ByteWriter& writer) {
            writer.Write(virtualCurrency);
            writer.Write(delta);
            writer.Write(source);
            // A flag says whether an argument follows. For an empty one the message ends with
            // `false`, and no empty string is written.
            writer.Write(!sourceArgument.empty());
            if (!sourceArgument.empty()) writer.Write(sourceArgument);
        }));
    }

private:
    VzNetEngine& engine_;
};

// Both messages have the same body, the bare ID, and differ only in their header.
class ThirdPartyIdVzService final : public IThirdPartyIdVzService {
public:
    explicit ThirdPartyIdVzService(VzNetEngine& engine) : engine_(engine) {}
    void SetMobileAnalyticsDeviceId(const std::string& id) override {
        engine_.Send(Message(VzAnalyticsHeader::SetMobileAnalyticsDeviceId, "SetMobileAnalyticsDeviceIdReq",
                             [&](ByteWriter& writer) { writer.Write(id); }));
    }
    void SetAdvertisementId(const std::string& id) override {
        engine_.Send(Message(VzAnalyticsHeader::SetAdvertisementIdId, "SetAdvertisementIdReq",
                             [&](ByteWriter& writer) { writer.Write(id); }));
    }

private:
    VzNetEngine& engine_;
};

// Owns the three streams for both ways of asking. A derived class sends the requests and puts the
// answers into the streams.
class APurchaseVzService : public IPurchaseVzService {
public:
    const Stream<std::map<std::string, int16_t>>& OnPurchasesCount() const override { return counts_; }
    const Stream<int16_t>& OnTotalPurchases() const override { return total_; }
    const Stream<std::string>& OnError() const override { return errors_; }

protected:
    Subject<std::map<std::string, int16_t>> counts_;
    Subject<int16_t> total_;
    Subject<std::string> errors_;
};

// Asks over the socket. A request and its answer are not linked: whatever count arrives goes to
// the stream for its type. This class puts nothing into `errors_`.
class PurchaseVzService final : public APurchaseVzService {
public:
    explicit PurchaseVzService(VzNetEngine& engine) : engine_(engine) {
        // The callback keeps `this`, so the object must stay at its address. VzAnalytics therefore
        // holds it through a pointer.
        responses_ = engine_.OnResponse.Add([this](const Boxed& response) {
            if (auto* total = response.As<PurchaseTotalCountResp>()) total_.Next(total->Count);
            if (auto* counts = response.As<PurchaseCountAsDictionaryResp>()) counts_.Next(counts->Counts);
        });
    }
    void RetrieveTotalPurchases() override {
        engine_.Send(Message(VzAnalyticsHeader::PurchaseTotalCount, "PurchaseTotalCountReq"));
    }
    void RetrievePurchasesCountByProducts(const std::vector<std::string>& productIds) override {
        engine_.Send(Message(VzAnalyticsHeader::PurchaseCountAsDictionary, "PurchaseCountAsDictionaryReq",
                             [&](ByteWriter& writer) { writer.Write(productIds); }));
    }

private:
    VzNetEngine& engine_;
    Subscription responses_;
};

// One entry of the HTTP answer. The names given here are the keys in the JSON.
struct PurchaseInfo {
    std::string ProductId;
    int64_t Count = 0;
    FIELDS(PurchaseInfo, (ProductId, Named("productId")), (Count, Named("count")))
};

// Asks over HTTP, with the device's ID as part of the address. Failures reach the caller through
// OnError, not as exceptions from the request methods.
class PurchaseHttpVzService final : public APurchaseVzService {
public:
    // Builds the common part of both addresses, which ends in a slash. The requests append "total"
    // or "all".
    PurchaseHttpVzService(IHttp& http, const std::string& host, const std::string& deviceId)
        : http_(http), address_(Format("{0}/purchase/{1}/count/", host, UrlEscape(deviceId))) {}

    void RetrieveTotalPurchases() override {
        Ask("RetrieveTotalPurchases", {address_ + "total"}, [this](const std::string& body) {
            // The answer is a bare number as text, not JSON, so surrounding white space is removed
            // first.
            auto count = ParseInt(Trim(body));
            if (!count || *count != static_cast<int32_t>(*count))
                throw DataError(Format("\"{0}\" is no count", Excerpt(body)));
            Log::Info("[PurchaseHttpVzService] RetrieveTotalPurchases, totalPurchases: {0}", *count);
            total_.Next(static_cast<int16_t>(*count));
        });
    }

    void RetrievePurchasesCountByProducts(const std::vector<std::string>& productIds) override {
        // The product IDs go as a JSON list, escaped for use in a URL.
        HttpRequest request{address_ + "all", UrlEscape(ToJson(productIds).Dump())};
        Ask("RetrievePurchasesCountByProducts", std::move(request), [this](const std::string& body) {
            std::map<std::string, int16_t> counts;
            // A product that appears twice makes the answer ambiguous, so the whole answer is
            // refused. Ask turns the exception into a message on OnError.
            for (auto& info : FromJson<std::vector<PurchaseInfo>>(Json::Parse(body, "answer"), "answer", false))
                if (!counts.emplace(info.ProductId, static_cast<int16_t>(info.Count)).second)
                    throw DataError(Format("Product {0} is counted twice", info.ProductId));
            Log::Info("[PurchaseHttpVzService] RetrievePurchasesCountByProducts, purchases count: {0}", counts.size());
            // Comes after the whole list has been read, so the listeners never see a partial map.
            counts_.Next(counts);
        });
    }

private:
    // The common path of both requests. `read` is called only for a successful answer with a body,
    // and reports unusable content by throwing DataError.
    void Ask(const char* question, HttpRequest request, std::function<void(const std::string& body)> read) {
        // Limits the answer to 1,048,576.
        request.longestAnswer = 1 << 20;
        request.isSecret = true; // it contains the device's ID
        open_.Add([&](std::function<void()> arrived) {
            return http_.Send(std::move(request), [this, question, arrived, read](const HttpAnswer& answer) {
                // Closes the pending entry before anything else, so that the early returns below
                // cannot leave it open.
                arrived();
                // The reason brings its own separator, as in "RetrieveTotalPurchases error: HTTP
                // 404" or "RetrieveTotalPurchases, no body."
                auto fail = [&](const std::string& reason) {
                    errors_.Next(Format("[PurchaseHttpVzService] {0}{1}", question, reason));
                };
                // The order matters: the status means something only if an answer arrived, and the
                // body only if the status is good.
                if (!answer.Arrived()) return fail(" error: " + answer.error);
                if (!answer.Succeeded()) return fail(Format(" error: HTTP {0}", answer.status));
                if (answer.body.empty()) return fail(", no body.");
                // Catches only DataError, the sign of unusable content. Other exceptions pass
                // through.
                try {
                    read(answer.body);
                } catch (const DataError& e) {
                    fail(Format(", {0}", e.what()));
                }
            });
        });
    }

    IHttp& http_;
    std::string address_;
    Pending open_;
};

} // namespace

Metrics Metrics::Get(const IDevice& device) {
    const DeviceInfo& info = device.Info();
    // iOS gets a fixed name, because the platform's own name here is IPhonePlayer. The others use
    // their name in lower case.
    std::string os = info.platform == EPlatform::IPhonePlayer ? "ios" : ToLower(NameOf(info.platform));
    // The values are matched to the fields of Metrics by position. Many of them are strings, so
    // two in the wrong order would still compile.
    return {info.identifier,
            info.appVersion,
            info.platform,
            os,
            info.operatingSystem,
            info.model,
            device.Screen().Resolution(),
            Format("{0}", device.Screen().dpi),
            info.LanguageName(),
            info.androidId};
}

// --- the client ---

struct VzAnalytics::Services {
    // The services that send hold a reference to the client's engine, so they must not be used
    // after it is gone.
    EventVzService events;
    UserDetailsVzService userDetails;
    // A pointer, because the implementation is chosen at run time.
    std::unique_ptr<IPurchaseVzService> purchases;
    BalanceVzService balance;
    ThirdPartyIdVzService thirdParty;
};

// Only prepares the client; the connection starts in Initialize, when the listeners are already in
// place. The initializers read `server_`, since `server` has been moved from, so `server_` has to
// be declared before `engine_`.
VzAnalytics::VzAnalytics(AnalyticsServer server, ISockets& sockets, IHttp& http, IBackground& background,
                         IDevice& device, MainThread& mainThread, Clock& clock, Timers& timers)
    : server_(std::move(server)), background_(background), device_(device), mainThread_(mainThread),
      engine_(server_.authToken, server_.apiVersion,
              std::make_unique<SocketClient>(std::make_unique<TcpSocketLayer>(sockets, mainThread),
                                             AnalyticsExchangeManager(), clock, timers),
              std::numeric_limits<int>::max(), clock, timers),
      metrics_(Metrics::Get(device)), alive_(std::make_shared<VzAnalytics*>(this)) {
    std::unique_ptr<IPurchaseVzService> purchases;
    // REST takes the host and the device's ID for its address. The other choice shares the
    // engine's connection.
    if (server_.purchaseServiceType == EPurchaseServiceType::Rest)
        purchases = std::make_unique<PurchaseHttpVzService>(http, server_.restHost, metrics_.UniqueDeviceId);
    else purchases = std::make_unique<PurchaseVzService>(engine_);
    services_.reset(new Services{
        EventVzService(engine_), {}, std::move(purchases), BalanceVzService(engine_), ThirdPartyIdVzService(engine_)});
    // Drives the session's start. PurchaseVzService listens to the same stream on its own, and
    // each listener picks out the answers it knows.
    events_ += engine_.OnResponse.Add([this](const Boxed& response) { HandleResponse(response); });
    events_ += engine_.OnDisconnected.Add([this](const std::string& reason) { disconnected_.Next(reason); });
}

// Calling Dispose again after an earlier call does no harm: the timer and the subscriptions are
// then already empty.
VzAnalytics::~VzAnalytics() { Dispose(); }

IEventVzService& VzAnalytics::Events() { return services_->events; }
IUserDetailsVzService& VzAnalytics::UserDetails() { return services_->userDetails; }
IPurchaseVzService& VzAnalytics::Purchases() { return *services_->purchases; }
IBalanceVzService& VzAnalytics::Balance() { return services_->balance; }
IThirdPartyIdVzService& VzAnalytics::ThirdParty() { return services_->thirdParty; }

// Listens for focus before connecting, so a player who leaves while the connection is being made
// is noticed too.
void VzAnalytics::Initialize() {
    events_ += device_.OnFocus([this](bool hasFocus) { HandleFocus(hasFocus); });
    engine_.Connect(server_.host, server_.port);
}

void VzAnalytics::Dispose() {
    // The timer's callback uses this object directly, so the timer has to go along with the
    // client. The task it posts to the main thread holds a weak pointer instead.
    leaving_.reset();
    events_.Clear();
}

// Goes through the start in two steps: a good handshake sends SessionBegin with the metrics, and
// its answer makes the client ready. After a refused handshake the error is logged and nothing
// more is sent. Other answers, such as purchase counts, are ignored here.
void VzAnalytics::HandleResponse(const Boxed& response) {
    if (auto* handshake = response.As<HandshakeResp>()) {
        if (handshake->Success)
            engine_.Send(Message(VzAnalyticsHeader::SessionBegin, "SessionBeginReq",
                                 [this](ByteWriter& w) { w.Write(metrics_); }));
        else Log::Error("[VzAnalytics] Handshake with error: {0}", Excerpt(handshake->Error));
    } else if (auto* session = response.As<SessionBeginResp>()) {
        if (session->Success) Log::Info("[VzAnalytics] start session successful");
        else Log::Error("[VzAnalytics] start session with error: {0}", Excerpt(session->Error));
        isReady_ = true;
        // Comes after the flag, so a listener that asks IsReady already gets true. It fires again
        // for each later session.
        ready_.Next();
    }
}

// --- when the player leaves and returns ---

void VzAnalytics::HandleFocus(bool hasFocus) {
    if (!hasFocus) {
        // A timer that is already set keeps its time when focus is lost again. A timeout below 1
        // turns the feature off, and the connection stays open in the background.
        if (leaving_ || server_.disconnectTimeout < 1) return;
        // Uses a timer outside the game, because frames may stop while the game is in the background.
        leaving_ =
            background_.After(static_cast<float>(server_.disconnectTimeout), [this, alive = std::weak_ptr(alive_)] {
                // Only hangs up here, because this callback may run outside the main thread. The
                // rest of the disconnection is left to FinishLeaving.
                engine_.HangUp();
                // Set before the task is posted, so that FinishLeaving finds it whenever the main
                // thread gets to run it.
                hungUp_ = true;
                // The main thread may stand still until the player returns. HandleFocus then calls
                // FinishLeaving too, and whichever comes first does the work.
                mainThread_.Post([alive] {
                    // The client may have been destroyed before this task runs. The weak pointer
                    // is then empty, and nothing happens.
                    if (auto self = alive.lock()) (*self)->FinishLeaving();
                });
            });
        return;
    }
    // Cancels the timer first, so that a short absence leaves the connection alone. With a timeout
    // of 30, a return after 10 seconds finds it still open, while after 40 it has been hung up and
    // is made anew below.
    leaving_.reset();
    // Has to come before the check below, so that the engine knows of a hang-up when it is asked
    // whether it is connected.
    FinishLeaving();
    if (!engine_.IsConnected()) engine_.Reconnect();
}

void VzAnalytics::FinishLeaving() {
    // Reads and clears the flag in one step, so that the posted task and the player's return
    // together disconnect only once for each hang-up. Without a hang-up it does nothing.
    if (hungUp_.exchange(false)) engine_.Disconnect();
}

// --- installer ---

namespace {

/// Binds the client for the whole program, or its replacement if there is no server.
struct VzAnalyticsInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        auto server = resources_->Load<AnalyticsServer>("analytics_server");
        // An empty host means that there is no server to connect to. Both classes are bound by
        // their interfaces, so the rest of the program need not know which one it got.
        if (server.host.empty()) container.BindInterfacesTo<VzAnalyticsWrapper>().AsSingle();
        else container.BindInterfacesTo<VzAnalytics>().AsSingle().WithArguments(server);
    }

    Needed<Resources> resources_{this};
};
REGISTER_COMPONENT(VzAnalyticsInstaller)

} // namespace
