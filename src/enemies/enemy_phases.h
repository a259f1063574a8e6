#pragma once

class AttributeContext;
class GameEntity;
struct ZombieSettingsVo;

namespace AttributeExtensions {

/// Gives the enemy the settings and the full health of its current phase.
void ReplacePhaseSettings(AttributeContext& attribute, GameEntity& enemy, const ZombieSettingsVo& settings);

} // namespace AttributeExtensions
