/*
 * Registers the services that load, save and hold the states. The DAO of a location is made on
 * demand by a factory, from the shared store and the match mode.
 */
#include "saves/state_daos.h"

#include "engine/container/named_services.h"

REGISTER_SERVICE(SaveNews)
REGISTER_SERVICE(StateStore)
REGISTER_SERVICE(GeneralStateDao)

namespace {

class GeneralStateHolder final : public AHolder<std::shared_ptr<const GeneralState>, IGeneralStateHolder> {};
REGISTER_SERVICE(GeneralStateHolder)

struct LocationStateDaoFactory final : Implements<ILocationStateDaoFactory> {
    // Each call returns a new DAO, whose `Load` must run before its `Save` writes anything.
    std::shared_ptr<ILocationStateDao> Create(ELocationType location) override {
        return std::make_shared<LocationStateDao>(store_, matchMode_, location);
    }

    StateStore& store_ = Need();
    IMatchModeService& matchMode_ = Need();
};
REGISTER_MATCH_SERVICE(LocationStateDaoFactory)

class LocationStateDaoHolder final : public AHolder<std::shared_ptr<ILocationStateDao>, ILocationStateDaoHolder> {};
REGISTER_SERVICE(LocationStateDaoHolder)

} // namespace
