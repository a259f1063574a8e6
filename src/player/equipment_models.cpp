// What the player wears, on the player's body.

#include "player/equipment_models.h"

namespace {

class EquipmentModelsContainer final : public Component {
public:
    void Construct(IEquipmentHandler& equipment) { equipment_ = &equipment; }
    DERIVED_FIELDS(EquipmentModelsContainer, Component, (models, Near()))

protected:
    void OnCreated() override { equipment_->SetModels(models); }

private:
    std::vector<Ref<EquipmentModel>> models;
    IEquipmentHandler* equipment_ = nullptr;
};
REGISTER_COMPONENT(EquipmentModelsContainer)

} // namespace
