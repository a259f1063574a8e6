/*
 * Registers three small classes under one interface and checks the order in which a container
 * returns them.
 */
#include "engine/container/named_services.h"

#include <gtest/gtest.h>

namespace {

struct ICarriage : Interface {
    virtual std::string Name() const = 0;
};
struct Tender final : Implements<ICarriage> {
    std::string Name() const override { return "tender"; }
};
// Registered before `Buffet` although its name sorts after it, so the first test can tell name
// order from registration order.
REGISTER_MATCH_SERVICE(Tender)
struct Saloon final : Implements<ICarriage> {
    std::string Name() const override { return "saloon"; }
};
REGISTER_SERVICE(Saloon)
struct Buffet final : Implements<ICarriage> {
    std::string Name() const override { return "buffet"; }
};
REGISTER_MATCH_SERVICE(Buffet)

std::vector<std::string> Carriages(Container& container) {
    std::vector<std::string> names;
    for (auto* carriage : container.ResolveAll<ICarriage>()) names.push_back(carriage->Name());
    return names;
}

TEST(NamedServices, MatchServicesAreBoundInTheOrderOfTheirNames) {
    auto match = std::make_shared<Container>("match");
    BindMatchServices(*match);
    EXPECT_EQ(Carriages(*match), (std::vector<std::string>{"buffet", "tender"}));
}

TEST(NamedServices, MatchServicesCanBeBoundByName) {
    auto yard = std::make_shared<Container>("yard");
    // The list runs against the alphabet, so the expected result shows that the caller's order
    // counts. `Tender` is a match service, which does not stop it from being bound by name.
    BindServices(*yard, {"Tender", "Saloon"});
    EXPECT_EQ(Carriages(*yard), (std::vector<std::string>{"tender", "saloon"}));
}

} // namespace
