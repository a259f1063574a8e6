// model_generator SOURCE OUTPUT: generates the entity classes from the tables in `SOURCE` (src/model).
#include "model/generator/code.h"

#include <cstdio>
#include <fstream>
#include <sstream>

using namespace Generator;

/// Does not touch a file that would stay the same, so that nothing is compiled again.
static void Write(const std::filesystem::path& path, const std::string& text) {
    std::stringstream old;
    if (std::ifstream file(path); file) old << file.rdbuf();
    if (old.str() == text) return;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path) << text;
}

int main(int count, char** arguments) try {
    if (count != 3) throw TableError("model_generator SOURCE OUTPUT");
    std::filesystem::path source = arguments[1], output = arguments[2];
    for (auto& [path, text] : Generate(Table(source / "components"), ReadSystems(source / "systems.list")))
        Write(output / path, text);
} catch (const std::exception& e) {
    std::fprintf(stderr, "%s\n", e.what());
    return 1;
}
