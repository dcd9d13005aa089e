// The daily dungeon.
#pragma once
namespace sandbox::Daily {

enum Paid { Free, WithTicket, WithStamina };  // what its entry knows
int Stamina();
int MonsterLevel(int difficulty);

}  // namespace sandbox::Daily
