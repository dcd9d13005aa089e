// A player's rank in his guild.
#pragma once

enum class GUILD_GRADE { NONE, MASTER, SUBMASTER, MEMBER, COUNT };
