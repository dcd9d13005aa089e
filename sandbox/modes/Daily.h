// The daily dungeon.
#pragma once
namespace sandbox::Daily {

enum Paid { Free, WithTicket, WithStamina };  // how an entry was paid
int Stamina();
int MonsterLevel(int difficulty);

}  // namespace sandbox::Daily
