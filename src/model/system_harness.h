// For tests: runs a few systems of the game in their real order, without the rest of the game.
//
//     SystemHarness game({"TravelSystem"});
//     game.container->Bind<ITravelService>().FromInstance(service); // the system needs it
//     game.contexts.travel().CreateEntity().AddTravel(trip);
//     game.Frames();
//     EXPECT_TRUE(service.hasStarted);
//
// The name of a source file, such as "travel_systems.cpp", stands for all systems in it.
#pragma once

#include "engine/container/container.h"
#include "engine/ecs/feature.h"
#include "engine/time/frame_loop.h"
#include "model/contexts.h"
#include "model/tables/tables.h"

class SystemHarness {
public:
    explicit SystemHarness(std::vector<std::string_view> systems);
    ~SystemHarness();

    /// The first call creates the systems. Bind everything that they need before that call. Each frame runs the
    /// services, the systems and the events, and then removes destroyed entities.
    void Frames(int count = 1, float seconds = 0.02f);
    /// Binds a table with these rows.
    template <class I>
    void Table(std::string_view json) {
        container->Bind<I>().FromInstance(Tables::FromJson<I>(Json::Parse(json)));
    }

    Contexts contexts;
    Clock clock;
    FrameLoop loop{clock};
    std::shared_ptr<Container> container = std::make_shared<Container>("test");
    /// The running systems. Before the first frame, a test can replace them with an object of a derived class.
    std::unique_ptr<CustomFeature> feature = std::make_unique<CustomFeature>();

private:
    void Start();

    std::vector<std::string_view> systems_;
    std::vector<std::unique_ptr<ISystem>> events_;
    SystemList<ILateSystem> late_;
    bool isStarted_ = false;
};
