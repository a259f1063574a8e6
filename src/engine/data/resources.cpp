#include "engine/data/resources.h"

#include "engine/data/text.h"

Resources::Resources(std::filesystem::path folder) : folder_(std::move(folder)) {
    // Shipped files do not change while the game runs, so all objects share what has been read. This saves time in
    // tests, which start the game a thousand times.
    static const std::filesystem::path shippedFolder = ShippedData();
    static auto shipped = std::make_shared<Files>();
    files_ = folder_ == shippedFolder ? shipped : std::make_shared<Files>();
}

bool Resources::Has(std::string_view path) const {
    std::lock_guard lock(files_->mutex);
    return files_->read.contains(path) || std::filesystem::exists(folder_ / FileOf(path));
}

std::shared_ptr<const Json> Resources::Find(std::string_view path) {
    std::lock_guard lock(files_->mutex);
    if (auto found = files_->read.find(path); found != files_->read.end()) return found->second;
    auto file = folder_ / FileOf(path);
    if (!std::filesystem::exists(file)) return nullptr;
    return files_->read.emplace(path, std::make_shared<const Json>(Json::Load(file))).first->second;
}

std::shared_ptr<const Json> Resources::Load(std::string_view path) {
    auto json = Find(path);
    if (!json) throw DataError(Format("{0}: no such file in the shipped data", FileOf(path)));
    return json;
}

std::shared_ptr<const void> Resources::Made(const std::string& path) const {
    std::lock_guard lock(files_->mutex);
    auto found = files_->made.find(path);
    return found == files_->made.end() ? nullptr : found->second;
}

void Resources::Keep(const std::string& path, std::shared_ptr<const void> made) {
    std::lock_guard lock(files_->mutex);
    files_->made.emplace(path, std::move(made));
}

std::vector<std::string> Resources::List(std::string_view folder) const {
    std::vector<std::string> paths;
    auto root = folder_ / folder;
    if (!std::filesystem::is_directory(root)) return paths;
    for (auto& entry : std::filesystem::recursive_directory_iterator(root))
        if (entry.path().extension() == ".json")
            paths.push_back(std::filesystem::relative(entry.path(), folder_).replace_extension().generic_string());
    std::ranges::sort(paths);
    return paths;
}

std::filesystem::path Resources::ShippedData() {
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe"), source = DATA_DIR;
    auto beside = program.parent_path() / "data";
    if (std::filesystem::is_directory(beside)) return beside;
    // Only if the program is still where it was built. On a player's machine, another user could have made that folder.
    if (program.string().starts_with(source.parent_path().string() + "/")) return source;
    throw DataError(Format("The folder {0} with the game's data is missing", beside.string()));
}
