// Makes a location known to the services of the match. Belongs on the container object of a location's scene.
#include "engine/container/container.h"
#include "engine/scene/component.h"
#include "places/location_view.h"
#include "world/location_parts.h"
#include "world/state_dao.h"

namespace {

/// A scripted scene may have set its own view, which is kept.
struct LocationInstaller final : Component, IInstaller {
    Ref<LocationView> locationView;
    DERIVED_FIELDS(LocationInstaller, Component, (locationView, Near()))

    void InstallBindings(Container&) override {
        if (!view_->Value()) view_->Value(Ref<IGameLocationView>(locationView.Get()));
        savedLocation_->Value(savedLocations_->Create(locationView->locationType));
    }

    Needed<IGameLocationViewHolder> view_{this};
    Needed<ILocationStateDaoFactory> savedLocations_{this};
    Needed<ILocationStateDaoHolder> savedLocation_{this};
};
REGISTER_COMPONENT(LocationInstaller)

struct WaveLocationInstaller final : Component, IInstaller {
    Ref<WaveLocationView> locationView;
    DERIVED_FIELDS(WaveLocationInstaller, Component, (locationView, Near()))

    void InstallBindings(Container&) override { view_->Value(Ref<IWaveLocationView>(locationView.Get())); }

    Needed<IWaveLocationViewHolder> view_{this};
};
REGISTER_COMPONENT(WaveLocationInstaller)

} // namespace
