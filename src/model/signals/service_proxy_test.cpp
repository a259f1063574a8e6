/*
 * Checks that calls through a proxy are announced before and after they run, and that listeners
 * get the published values. A small calculator stands behind a handwritten proxy, and the fixture
 * binds both so that resolving the interface yields the proxy. Its calls pass through the notifier
 * to one signal bus. From there they reach handlers that write a trace, or an EventBus that feeds
 * a panel.
 */
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/signals/declare_signals.h"
#include "model/signals/event_bus.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct ICalculator : Interface {
    virtual int Total() const = 0;
    virtual int Add(int number) = 0;
    virtual void Clear() = 0;
    virtual std::optional<std::string> Name(float, const std::string& text) = 0;
};
struct Calculator : public Implements<ICalculator> {
    int total = 0;
    int Total() const override { return total; }
    int Add(int number) override {
        // Throws before the total changes, which gives the trace test a call that starts but never
        // returns.
        if (number < 0) throw std::invalid_argument("negative");
        return total += number;
    }
    void Clear() override { total = 0; }
    std::optional<std::string> Name(float, const std::string& text) override {
        return text.empty() ? std::nullopt : std::optional(text);
    }
};
struct CalculatorProxy final : ServiceProxy<ICalculator> {
    using ServiceProxy::ServiceProxy;
    int Total() const override { return service_.Total(); }
    int Add(int number) override {
        // Static, because messages carry only a pointer to this record. The publishers cover the
        // argument, the result, and index 2, which a method with one parameter does not have.
        static const MethodInfo info{
            "Add",
            {},
            {{"added", PublisherValuePlace::Parameter, 0}, {"total"}, {"none", PublisherValuePlace::Parameter, 2}}};
        return Call(info, &ICalculator::Add, number);
    }
    void Clear() override {
        static const MethodInfo info{"Clear", {}, {{"total"}}};
        Call(info, &ICalculator::Clear);
    }
    std::optional<std::string> Name(float number, const std::string& text) override {
        static const MethodInfo info{"Name", {}, {{"name"}}};
        // The boxed list holds decayed copies, so the text is stored as a `std::string` although
        // the method takes it by reference.
        return Call(info, &ICalculator::Name, number, text);
    }
};

struct ServiceProxyTest : testing::Test {
    Engine engine;
    LogCapture log;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");
    SignalBus bus;

    ServiceProxyTest() {
        container->Bind<SignalBus>().FromInstance(bus);
        // The panel test calls the calculator again after its EventBus is disposed, so firing
        // without a subscriber has to be allowed.
        DeclareSignals<SignalProxyBefore, SignalProxyAfter>(*container, {.subscriberNeeded = false});
        container->BindInterfacesTo<ProxySignalNotifier>().AsSingle();
        BindToProxyFromSubstituteAsSingle<ICalculator, Calculator, CalculatorProxy>(*container);
    }
    // Members are destroyed in reverse order, so `bus` would go before `container`. Disposing here
    // happens while the bus that the notifier refers to still exists.
    ~ServiceProxyTest() override { container->Dispose(); }
};

TEST_F(ServiceProxyTest, SendsASignalBeforeAndAfterEachCall) {
    std::string trace;
    // Keeps the address of the list, so the second handler can tell the same list from an equal
    // copy.
    const std::vector<Boxed>* args = nullptr;
    auto before = bus.Subscribe<SignalProxyBefore>([&](const SignalProxyBefore& signal) {
        args = signal.MethodMessage.Args.get();
        trace += signal.MethodMessage.MethodInfo->Name + "(";
        for (auto& arg : *args) trace += ToText(arg) + ",";
        trace += ") ";
    });
    auto after = bus.Subscribe<SignalProxyAfter>([&](const SignalProxyAfter& signal) {
        EXPECT_EQ(signal.ReturnMessage.Args.get(), args);
        trace += "-> " + ToText(signal.ReturnMessage.ReturnValue) + "; ";
    });
    ICalculator& calculator = container->Resolve<ICalculator>();
    EXPECT_EQ(calculator.Add(3), 3);
    EXPECT_EQ(calculator.Total(), 3); // properties are not announced
    calculator.Clear();
    EXPECT_EQ(calculator.Name(0.5f, "sum"), "sum");
    EXPECT_THROW(calculator.Add(-1), std::invalid_argument);
    EXPECT_EQ(trace, "Add(3,) -> 3; Clear() -> ; Name(0.5,sum,) -> sum; Add(-1,) ");
}

TEST_F(ServiceProxyTest, ListenersGetTheValuesOfTheirEvents) {
    struct Panel final : IEventListener {
        int64_t total = -1;
        int8_t small = -1;
        std::string heard;
        Ref<Text> text;
        Ref<Toggle> toggle;
        void OnAdded(double number) { heard += "added" + std::to_string(static_cast<int>(number)) + " "; }
        // Its parameter is narrower than the `int` that `Add` returns, so the test expects no
        // call.
        void OnTotal(int8_t) { heard += "wrong "; }
        std::vector<Listener> Listeners() override {
            return {ListenTo("total", total),
                    ListenTo("total", small),
                    ListenTo("total", text),
                    ListenTo("total", toggle),
                    ListenTo("added", *this, &Panel::OnAdded),
                    ListenTo("total", *this, &Panel::OnTotal)};
        }
    } panel;
    SceneObject& object = engine.scenes.Create("panel");
    panel.text = object.AddChild("text").Add<Text>();
    panel.toggle = object.AddChild("toggle").Add<Toggle>();
    EventBus events({&panel}, bus);
    events.Initialize();

    ICalculator& calculator = container->Resolve<ICalculator>();
    calculator.Add(7);
    EXPECT_EQ(panel.total, 7); // an integer is converted to a wider type
    EXPECT_EQ(panel.small, -1);
    EXPECT_EQ(panel.text->Value(), "7");
    EXPECT_EQ(panel.heard, "added7 ");
    // The last error comes from the publisher with index 2: the call has one argument, and the
    // needed count is the index plus one.
    EXPECT_THAT(log.Errors(), ElementsAre("[EventBus] A listener of \"total\" cannot take this type: whole number",
                                          "[EventBus] A listener of \"total\" cannot take this type: whole number",
                                          "Publish attribute has param index =  2 but method Add args count = 1. "
                                          "Method should have at least 3 args"));
    calculator.Clear(); // has no result to announce
    EXPECT_EQ(panel.total, 7);
    events.Dispose();
    // `Clear` set the calculator to 0, so this call returns 1. The panel still shows 7, which
    // proves that its listeners are gone.
    calculator.Add(1);
    EXPECT_EQ(panel.total, 7);
}

} // namespace
