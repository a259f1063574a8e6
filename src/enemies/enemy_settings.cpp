/*
 * Looks up what the game's tables say about an enemy type: its settings and phases, its hitboxes
 * and its loot. Callers reach the three tables through their interfaces, and the rows they get
 * back stay owned by the tables. A missing row of settings or hitboxes throws, while missing loot
 * gives null. The `Check` methods look for such gaps across all enemy types, so that they can be
 * found before a lookup fails in play.
 */
#include "enemies/enemy_settings.h"
#include "model/game.h"
#include "model/tables/tables.h"

// The number of times the enemy has woken is the index: 0 gives the first phase, and with three
// phases 2 is the last valid count. A negative count becomes a huge `size_t` and fails the same
// test.
const AiPhaseSettingsVo& ZombieSettingsVo::GetCurrentPhaseSettings(const GameEntity& enemy) const {
    size_t phase = static_cast<size_t>(enemy.aiWakeCount());
    if (phase >= phaseSettings.size()) throw TableError("[ZombieSettingsBase] no phase settings, index out of range");
    return phaseSettings[phase];
}

// A hit on no particular hitbox leaves the damage as it is. There is no default case, so a
// compiler can warn when a new hitbox lacks a multiplier.
float ZombieSettingsVo::GetDamageMultiplier(EHitboxHitInfo hit) const {
    switch (hit) {
    case EHitboxHitInfo::None: return 1;
    case EHitboxHitInfo::Head: return headDamageMultiplier;
    case EHitboxHitInfo::Torso: return torsoDamageMultiplier;
    case EHitboxHitInfo::Leg: return legsDamageMultiplier;
    }
    throw TableError("No multiplier for " + NameOf(hit));
}

namespace {

class ZombieSettingsBase final : public IZombieSettingsBase {
    std::vector<ZombieSettingsVo> settings;

public:
    const std::vector<ZombieSettingsVo>& Settings() const override { return settings; }

    const ZombieSettingsVo& Get(EEnemyType enemyType) const override {
        return OrThrow(FindRow(settings, &ZombieSettingsVo::enemyType, enemyType),
                       "[{0}] Cannot find settings for enemy type: {1}", "ZombieSettingsBase", enemyType);
    }

    void Check(TableCheck& check) const {
        check.ExpectEach<EEnemyType>("{0} has no settings", [&](EEnemyType type) {
            return FindRow(settings, &ZombieSettingsVo::enemyType, type);
        });
        for (const ZombieSettingsVo& enemy : settings) {
            // Without a phase, `GetCurrentPhaseSettings` would throw even for an enemy that has
            // never woken, and `MaxWakeCount` would be -1.
            check.Expect(!enemy.phaseSettings.empty(), "{0} has no phase", enemy.enemyType);
            for (const AiPhaseSettingsVo& phase : enemy.phaseSettings) {
                check.Expect(phase.MaxHealth > 0, "{0} has a phase without health", enemy.enemyType);
                // The attack type is stored in the data as well as implied by the field, so the
                // two could disagree.
                check.Expect(phase.FirstAttack.attackType == EAttackType::First,
                             "{0}: the type of FirstAttack is not First", enemy.enemyType);
                check.Expect(phase.SecondAttack.attackType == EAttackType::Second,
                             "{0}: the type of SecondAttack is not Second", enemy.enemyType);
            }
        }
    }

    FIELDS(ZombieSettingsBase, settings)
};

struct HitboxSettingsVo {
    std::vector<EEnemyType> enemyTypes;
    HeadHitboxData head;
    BodyHitboxData spine, upperArm, lowerArm, hand, upperLeg, lowerLeg, foot;
    FIELDS(HitboxSettingsVo, enemyTypes, head, spine, upperArm, lowerArm, hand, upperLeg, lowerLeg, foot)
};

struct AiHitboxSettingsBase final : IAiHitboxSettingsBase {
    std::vector<HitboxSettingsVo> bodySettings;

    // One row can serve several enemy types. Null means that no row lists the type: the getters
    // turn that into an exception, and `Check` into a report.
    const HitboxSettingsVo* Find(EEnemyType enemyType) const {
        return FindRowWith(bodySettings, &HitboxSettingsVo::enemyTypes, enemyType);
    }

    const HeadHitboxData& GetHeadData(EEnemyType enemyType) const override {
        return OrThrow(Find(enemyType), "No head data for enemyType {0}", enemyType).head;
    }

    // Left and right limbs share one box. Bones not listed here throw, even if the enemy has a
    // row.
    const BodyHitboxData& GetBodyData(EEnemyType enemyType, EBone bone) const override {
        auto& row = OrThrow(Find(enemyType), "No body data for enemyType {0}", enemyType);
        switch (bone) {
        case EBone::LeftUpperLeg:
        case EBone::RightUpperLeg: return row.upperLeg;
        case EBone::LeftLowerLeg:
        case EBone::RightLowerLeg: return row.lowerLeg;
        case EBone::LeftFoot:
        case EBone::RightFoot: return row.foot;
        case EBone::Spine: return row.spine;
        case EBone::LeftUpperArm:
        case EBone::RightUpperArm: return row.upperArm;
        case EBone::LeftLowerArm:
        case EBone::RightLowerArm: return row.lowerArm;
        case EBone::LeftHand:
        case EBone::RightHand: return row.hand;
        default: throw TableError("No body data for boneType " + NameOf(bone));
        }
    }

    void Check(TableCheck& check) const {
        check.ExpectEach<EEnemyType>("{0} has no hitboxes", [&](EEnemyType type) { return Find(type); });
    }

    FIELDS(AiHitboxSettingsBase, bodySettings)
};

struct AiContainerVo {
    std::vector<EEnemyType> enemyTypes;
    SimpleDropContainerVo container;
    FIELDS(AiContainerVo, enemyTypes, container)
};

struct AiContainersBase final : IAiContainersBase {
    std::vector<AiContainerVo> aiContainers;

    // The pointer leads into `aiContainers`, so it must not outlive the table or be deleted.
    const SimpleDropContainerVo* Get(EEnemyType enemyType) const override {
        auto* row = FindRowWith(aiContainers, &AiContainerVo::enemyTypes, enemyType);
        return row ? &row->container : nullptr;
    }

    // Stricter than `Get`: a type without loot is reported here, though a lookup merely returns
    // null.
    void Check(TableCheck& check) const {
        check.ExpectEach<EEnemyType>("{0} has no loot", [&](EEnemyType type) { return Get(type); });
    }

    FIELDS(AiContainersBase, aiContainers)
};

} // namespace

// The table classes are local to this file, so other code can reach them only through the
// interfaces named here.
REGISTER_TABLE(IZombieSettingsBase, ZombieSettingsBase)
REGISTER_TABLE(IAiHitboxSettingsBase, AiHitboxSettingsBase)
REGISTER_TABLE(IAiContainersBase, AiContainersBase)
