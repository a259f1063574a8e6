#pragma once

class AttributeContext;
class GameEntity;
struct ZombieSettingsVo;

namespace AttributeExtensions {

/// The enemy is as its present phase says, with full health.
void ReplacePhaseSettings(AttributeContext& attribute, GameEntity& enemy, const ZombieSettingsVo& settings);

} // namespace AttributeExtensions
