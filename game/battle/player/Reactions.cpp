// What a hit does to the player: flinching, lying, stun, frost, the fall, getting up.
#include "game/battle/player/PlayerControlEvent.h"

void PlayerControlEvent::SetAnimation(bool Loop, std::string_view Animation) {}
Task PlayerControlEvent::CompleteHitAnim(std::string DoneAnim, float divisor, float addTime) { co_return; }
Task PlayerControlEvent::CompleteReviveAnim(std::string DoneAnim) { co_return; }
Task PlayerControlEvent::StandUp(float time) { co_return; }
void PlayerControlEvent::SetStun(float duration) {}
void PlayerControlEvent::IsStun(bool on) {}
void PlayerControlEvent::ActiveStunObj(bool on) {}
void PlayerControlEvent::Freeze(double damage, bool isHitFront) {}
void PlayerControlEvent::instantiateHitEffect(const std::string& skillName) {}
void PlayerControlEvent::PlayerDyingAnimation(bool isGrounded) {}
void PlayerControlEvent::RespawnCooldownText(const std::string& text) {}
void PlayerControlEvent::RespawnCooldownActive(bool on) {}
void PlayerControlEvent::DuringFreeze() {}
void PlayerControlEvent::SnowDamage() {}
