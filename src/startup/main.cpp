#include "model/game_ecs_systems.h"

#include <cstdio>

int main(int count, char** arguments) {
    std::span<char*> options(arguments + 1, count - 1);
    auto has = [&](std::string_view option) { return std::find(options.begin(), options.end(), option) != options.end(); };
    if (has("--gaps")) std::printf("%s\n", GameEcsSystems::Gaps().c_str());
}
