#pragma once

class AttributeContext;
class BodyPartsContext;
class GameEntity;
struct ZombieSettingsVo;

namespace AttributeExtensions {

/// Gives the enemy the settings and the full health of its current phase.
void ReplacePhaseSettings(AttributeContext& attribute, GameEntity& enemy, const ZombieSettingsVo& settings);

} // namespace AttributeExtensions

/// Returns how fast the enemy walks when nothing stops it, in metres per second. Hurt legs make it slower.
float WalkingSpeed(const GameEntity& enemy, const BodyPartsContext& bodyParts);
