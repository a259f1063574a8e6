/*
 * Registers the holders through which other code reaches the view of the current location.
 */
#include "places/location_view_holders.h"

#include "engine/container/named_services.h"

REGISTER_SERVICE(GameLocationViewHolder)

namespace {

class WaveLocationViewHolder final : public AHolder<Ref<IWaveLocationView>, IWaveLocationViewHolder>,
                                     public PartHolder<WaveLocationViewHolder, ILocationViewHolder>,
                                     public PartHolder<WaveLocationViewHolder, ITrainViewHolder> {
public:
    using Interfaces = TypeList<IWaveLocationViewHolder, ILocationViewHolder, ITrainViewHolder>;
    // The full view, from which the location part and the train part come. AHolder is named
    // because ILocationViewHolder has a Value too.
    Ref<IWaveLocationView> Whole() const { return AHolder::Value(); }
};
REGISTER_SERVICE(WaveLocationViewHolder)

} // namespace
