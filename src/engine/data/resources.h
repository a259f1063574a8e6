// What the game ships, by path.
#pragma once

#include "engine/data/fields.h"

/// Reads from the folder `data/`. A path has no ending: "tables/RecipeBase" is `data/tables/RecipeBase.json`.
/// Files are read once and kept.
class Resources {
public:
    explicit Resources(std::filesystem::path folder = ShippedData());

    bool Has(std::string_view path) const;
    /// None if there is no such file; `DataError` if it is broken.
    std::shared_ptr<const Json> Find(std::string_view path);
    std::shared_ptr<const Json> Load(std::string_view path);
    template <class T>
    T Load(std::string_view path) {
        return FromJson<T>(*Load(path), FileOf(path));
    }

    /// The paths of all files below a folder, sorted.
    std::vector<std::string> List(std::string_view folder) const;
    const std::filesystem::path& Folder() const { return folder_; }
    static std::string FileOf(std::string_view path) { return std::string(path) + ".json"; }

    /// Where the program finds its data: beside it, or in the source tree that it was built from.
    static std::filesystem::path ShippedData();

private:
    struct Files {
        std::mutex mutex;
        std::map<std::string, std::shared_ptr<const Json>, std::less<>> read;
    };
    std::filesystem::path folder_;
    std::shared_ptr<Files> files_;
};
