// Measures how long it takes to make 1,500 services that need each other: 300 classes in each of five containers.
#include "engine/container/container.h"

#include "engine/time/frame_loop.h"

#include <benchmark/benchmark.h>

namespace {

template <int N>
struct IService : Interface {
    virtual int Sum() const = 0;
};

// Every dependency has a lower number, so there is no cycle and each chain ends at `Service<0>`:
// `Service<7>` needs 6, 3, 2 and 1.
template <int N>
class Service final : public Implements<IService<N>, IInitializable> {
public:
    Service(IService<N - 1>& a, IService<N / 2>& b, IService<N / 3>& c, IService<N / 5>* d)
        : a_(a), b_(b), c_(c), d_(d) {}
    int Sum() const override { return 1; }
    void Initialize() override { sum_ = a_.Sum() + b_.Sum() + c_.Sum() + d_->Sum(); }

private:
    IService<N - 1>& a_;
    IService<N / 2>& b_;
    IService<N / 3>& c_;
    // A pointer makes this service optional to the container. It is never null here, because 0 to
    // 299 are bound together.
    IService<N / 5>* d_;
    int sum_ = 0;
};

template <>
class Service<0> final : public Implements<IService<0>> {
public:
    int Sum() const override { return 0; }
};

template <int... N>
void BindAll(Container& container, std::integer_sequence<int, N...>) {
    (..., container.BindInterfacesTo<Service<N>>().AsSingle());
}

void Start1500Services(benchmark::State& state) {
    Clock clock;
    for (auto _ : state) {
        FrameLoop loop(clock);
        std::vector<std::shared_ptr<Container>> containers;
        for (int i = 0; i < 5; i++) {
            containers.push_back(std::make_shared<Container>("game"));
            BindAll(*containers.back(), std::make_integer_sequence<int, 300>());
            // Makes the services, but their `Initialize` hooks stay out of the measurement: the
            // loop is never stepped.
            containers.back()->Start(clock, loop);
        }
        // Destruction is not measured. `loop` is declared before the containers and outlives them.
        state.PauseTiming();
        containers.clear();
        state.ResumeTiming();
    }
}
BENCHMARK(Start1500Services)->Unit(benchmark::kMillisecond);

} // namespace
