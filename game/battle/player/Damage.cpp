// Hits that the player takes.
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"

void PlayerControlEvent::PlayerTakeDamage(double totalEnemyDamage, bool isHitFront, const std::string& Enemy,
                                          const std::string& EnemyAnimName, Ref<EnemyControlEvent> boss, bool isCrit) {}
void PlayerControlEvent::PlayerDodgeDamage() {}
void PlayerControlEvent::PlayerAbsorbDamage() {}
void PlayerControlEvent::InstantiateDamageText(double totalEnemyDamage, bool isCrit) {}
void PlayerControlEvent::InstantiateOverDamageText() {}
void PlayerControlEvent::OnBattlingPlayer() {}
int PlayerControlEvent::AutoPlayRandomAttack() { return 4; }
