// Standing in the guild.
#pragma once

enum class GUILD_GRADE { NONE, MASTER, SUBMASTER, MEMBER, COUNT };
