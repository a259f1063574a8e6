// Fires signals before and after the calls of a service, without changing the service.
#pragma once

#include "engine/container/container.h"
#include "engine/data/boxed.h"
#include "engine/interface.h"
#include "engine/signals/signal_bus.h"
#include "model/signals/marks.h"

/// Which value of a call is published under the event's name: see event_bus.h.
enum class PublisherValuePlace { ReturnValue, Parameter };
struct Publisher {
    std::string Event;
    PublisherValuePlace ValuePlace = PublisherValuePlace::ReturnValue;
    size_t Index = 0; // of the parameter
};

/// A method of an interface, and how its calls are announced.
struct MethodInfo {
    std::string Name;
    SignalMarks Marks{};
    std::vector<Publisher> Publishers{};
};

struct MethodMessage {
    const ::MethodInfo* MethodInfo = nullptr;
    std::shared_ptr<const std::vector<Boxed>> Args; // the same list before and after the call
};
struct ReturnMessage : MethodMessage {
    Boxed ReturnValue; // empty for a method without a result
};

struct SignalProxyBefore {
    ::MethodMessage MethodMessage;
};
struct SignalProxyAfter {
    ::ReturnMessage ReturnMessage;
};

struct INotifier : Interface {
    virtual void Before(const MethodMessage& message) = 0;
    virtual void After(const ReturnMessage& message) = 0;
};

class ProxySignalNotifier final : public Implements<INotifier> {
public:
    void Before(const MethodMessage& message) override { bus_.Fire(SignalProxyBefore{message}); }
    void After(const ReturnMessage& message) override { bus_.Fire(SignalProxyAfter{message}); }

private:
    SignalBus& bus_ = Need();
};

/// The base of the proxies. A proxy forwards properties directly, and methods through `Call`:
///
///     class PlacementServiceProxy final : public ServiceProxy<IPlacementService> {
///     public:
///         using ServiceProxy::ServiceProxy;
///         bool CanPlace() const override { return service_.CanPlace(); }
///         DoPlacementResponse DoPlacement() override {
///             static const MethodInfo info{
///                 "DoPlacement", Analytics("place_object").SendIf("Success").Ignore(EAnalyst::Maker)};
///             return Call(info, &IPlacementService::DoPlacement);
///         }
template <class TInterface>
class ServiceProxy : public Implements<TInterface> {
public:
    ServiceProxy(TInterface& service, INotifier& notifier) : service_(service), notifier_(notifier) {}

protected:
    /// If the method throws, there is no signal after the call.
    template <class R, class... P>
    R Call(const MethodInfo& info, R (TInterface::*method)(P...), std::type_identity_t<P>... args) {
        MethodMessage message{
            &info, std::make_shared<const std::vector<Boxed>>(std::vector<Boxed>{Boxed(std::decay_t<P>(args))...})};
        notifier_.Before(message);
        if constexpr (std::is_void_v<R>) {
            (service_.*method)(std::forward<P>(args)...);
            notifier_.After({message, {}});
        } else {
            R result = (service_.*method)(std::forward<P>(args)...);
            notifier_.After({message, Boxed(result)});
            return result;
        }
    }

    TInterface& service_;

private:
    INotifier& notifier_;
};

/// Code that needs the interface gets the proxy, and the proxy gets the service or its substitute. Code that needs the
/// class itself, or another interface of it, gets the service without a proxy.
template <class TInterface, class TService, class TProxy>
void BindToProxyFromSubstituteAsSingle(Container& container) {
    const ClassInfo* service = nullptr;
    container.BindSubstituteInterfacesTo<TInterface, TService>(service).AsSingle().template Without<TInterface>();
    container.Bind<TInterface>(*service).AsSingle().template WhenInjectedInto<TProxy>();
    container.BindInterfacesTo<TProxy>().AsSingle();
}
