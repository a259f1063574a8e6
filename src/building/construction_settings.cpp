/*
 * Stores two data tables and checks them against others. One gives the settings of a construction
 * by its type, together with the two preview materials; the other lists what the buttons of the
 * fast-building panel offer. Callers read them through the interfaces, and `Check` compares the
 * rows with other tables, so that a type listed in one table but absent from another is noticed.
 */
#include "building/construction_settings.h"
#include "items/object_settings.h"
#include "model/records/blueprint_receipts.h"
#include "model/tables/patches.h"

namespace {

struct ConstructionsBase final : IConstructionsBase {
    Material previewSuccess, previewFail;
    std::vector<ConstructionSettingVo> constructions;

    const Material& PreviewSuccess() const override { return previewSuccess; }
    const Material& PreviewFail() const override { return previewFail; }
    const ConstructionSettingVo& Get(EObjectType type) const override {
        return OrThrow(FindRow(constructions, &ConstructionSettingVo::type, type),
                       "[Constructions] No setting for construction: {0}", type);
    }

    void Check(TableCheck& check) const {
        for (const ObjectSettingVo& object : check.Table<IObjectsSettingBase>().AllObjects()) {
            bool stands =
                object.objectGroup == ObjectGroupType::Structure || object.objectGroup == ObjectGroupType::Station;
            // Both directions count: a structure without a row fails, and so does a row for an
            // object of another group.
            check.Expect(stands == !!FindRow(constructions, &ConstructionSettingVo::type, object.type),
                         "{0} needs a row here if it is a structure or a station, and only then", object.type);
        }
    }

    FIELDS(ConstructionsBase, previewSuccess, previewFail, constructions)
};

struct FastBuildingBase final : IFastBuildingBase {
    std::vector<PrimitiveStructureVo> primitiveStructures;

    const std::vector<PrimitiveStructureVo>& PrimitiveStructures() const override { return primitiveStructures; }

    void Check(TableCheck& check) const {
        auto& receipts = check.Table<IBlueprintReceiptsBase>().Receipts();
        auto& constructions = check.Table<IConstructionsBase>();
        for (const PrimitiveStructureVo& row : primitiveStructures)
            for (EObjectType item : row.outcomeItems) {
                // Called for its exception, as the result is dropped: an item without a
                // construction row throws here, before its blueprint is looked for.
                constructions.Get(item);
                check.Expect(std::ranges::any_of(receipts, [&](auto& receipt) { return receipt.outcome.Type == item; }),
                             "no blueprint makes {0}", item);
            }
    }

    FIELDS(FastBuildingBase, primitiveStructures)
};

} // namespace

REGISTER_TABLE(IConstructionsBase, ConstructionsBase)
REGISTER_TABLE(IFastBuildingBase, FastBuildingBase)
