// The game's data files, by path.
#pragma once

#include "engine/data/fields.h"

#include <mutex>

/// Reads from the folder `data/`. Paths have no extension: "tables/RecipeBase" is `data/tables/RecipeBase.json`. Each
/// file is read once and kept.
class Resources {
public:
    explicit Resources(std::filesystem::path folder = ShippedData());

    bool Has(std::string_view path) const;
    /// Null if there is no such file. Throws `DataError` if it is broken.
    std::shared_ptr<const Json> Find(std::string_view path);
    std::shared_ptr<const Json> Load(std::string_view path);
    template <class T>
    T Load(std::string_view path) {
        return FromJson<T>(*Load(path), FileOf(path));
    }
    /// Returns the object that `make` creates from a file. It is created once for each path, and kept.
    template <class T, class Make>
    std::shared_ptr<const T> Made(const std::string& path, const Make& make) {
        auto made = std::static_pointer_cast<const T>(Made(path));
        if (!made) Keep(path, made = make());
        return made;
    }

    /// Returns the paths of all JSON files below a folder, sorted and without the extension.
    std::vector<std::string> List(std::string_view folder) const;
    const std::filesystem::path& Folder() const { return folder_; }
    static std::string FileOf(std::string_view path) { return std::string(path) + ".json"; }

    /// Where the program finds its data: next to the program, or in the source tree that it was built from.
    static std::filesystem::path ShippedData();

private:
    std::shared_ptr<const void> Made(const std::string& path) const;
    void Keep(const std::string& path, std::shared_ptr<const void> made);

    struct Files {
        std::mutex mutex;
        std::map<std::string, std::shared_ptr<const Json>, std::less<>> read;
        std::map<std::string, std::shared_ptr<const void>> made;
    };
    std::filesystem::path folder_;
    std::shared_ptr<Files> files_;
};
