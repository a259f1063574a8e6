// Settings tables: the numbers that the systems use. docs/tables.md shows how to make one.
//
// A table has an interface for lookups, a class in a .cpp with the described rows, and the file
// `data/tables/<Class>.json` with their values. Write `REGISTER_TABLE(IWeaponBase, WeaponBase)` after the class. Use
// `BoundBy::Installer` for tables that are only for one match mode, one store or some scenes, and bind them in their
// installer.
#pragma once

#include "engine/container/container.h"
#include "engine/data/resources.h"
#include "engine/log/log.h"
#include "model/tables/rows.h"

// --- when a row is missing ---

struct TableError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// Returns the row, or throws: `OrThrow(FindRow(…), "[{0}] No weapon {1}", "WeaponBase", type)`.
template <class Row, class... Args>
const Row& OrThrow(const Row* row, std::string_view format, const Args&... args) {
    if (!row) throw TableError(Format(format, args...));
    return *row;
}
/// Returns the row. If it is null, also logs an error.
template <class Row, class... Args>
const Row* OrLog(const Row* row, std::string_view format, const Args&... args) {
    if (!row) Log::Error(format, args...);
    return row;
}

// --- loading ---

class TableCheck;

enum class BoundBy { Program, Installer };

/// A table class, found by its interface or its name.
struct TableClass {
    TypeId contract;
    BoundBy boundBy;
    void (*bind)(Container& container);
    const TypeInfo& (*type)();
    std::shared_ptr<void> (*asContract)(const std::shared_ptr<void>& table);
    void (*check)(const void* table, TableCheck& check); // null if the class has no `Check`

    std::string_view Name() const { return type().fields().name; }
};

class Tables {
public:
    static bool Register(const TableClass& table);

    /// Loads the shipped table, or one with the same interface from another file, such as
    /// "BaseGameLoop/Door/LockedDoorBaseTest". Returns null if there is no such file. Throws `DataError` if the file is
    /// broken.
    template <class I>
    static std::shared_ptr<I> Load(Resources& resources, std::string_view path = {}) {
        return std::static_pointer_cast<I>(Load(IdOf<I>, resources, path));
    }
    /// Reads a table from the given JSON.
    template <class I>
    static std::shared_ptr<I> FromJson(const Json& json) {
        return std::static_pointer_cast<I>(FromJson(IdOf<I>, json));
    }

    /// Binds a table as a single instance, or its substitute if there is one (see `ResourceSubstitute`).
    template <class I>
    static Binder<I> Bind(Container& container, std::string_view path = {}) {
        return container.Bind<I>().FromSubstitute(Load<I>(container.Resolve<Resources>(), path));
    }

    /// Binds every table that is not left to an installer.
    static void BindAll(Container& container);

    /// Reads every table below `data/tables` and `data/BaseGameLoop` and checks everything that they refer to. Returns
    /// the errors.
    static std::vector<std::string> Check(Resources& resources);

    /// Returns the shipped data, for fields that contain names of its files.
    static Resources& ResourcesOf(const JsonReader& reader);

private:
    /// Without a name, returns the first class for this interface.
    static const TableClass& ClassOf(TypeId contract, std::string_view name = {});
    static std::shared_ptr<void> Load(TypeId contract, Resources& resources, std::string_view path);
    static std::shared_ptr<void> FromJson(TypeId contract, const Json& json);
};

/// For checks that marks cannot express: give the table class a function `void Check(TableCheck& check) const`.
class TableCheck {
public:
    /// Checks everything that a value refers to. Reports errors with the path to each.
    using Follower =
        std::function<void(const void* value, const TypeInfo& type, const std::string& path, TableCheck& check)>;

    TableCheck(Resources& resources, std::string file, bool isShipped, const Follower& follow,
               std::vector<std::string>& faults)
        : resources_(resources), file_(std::move(file)), isShipped_(isShipped), follow_(follow), faults_(faults) {}

    template <class... Args>
    void Expect(bool holds, std::string_view format, const Args&... args) {
        if (!holds) faults_.push_back(file_ + ": " + Format(format, args...));
    }
    /// Checks that the game's own table has a row for each member of an enumeration:
    /// `check.ExpectEach<EEnemyType>("{0} has no looks", [&](EEnemyType type) { return Find(type); })`
    template <DescribedEnum E, class Has>
    void ExpectEach(std::string_view format, const Has& has) {
        if (!isShipped_) return;
        for (E member : AllOf<E>()) Expect(static_cast<bool>(has(member)), format, member);
    }
    /// Whether this is the game's own table, and not a replacement.
    bool IsShipped() const { return isShipped_; }
    /// Returns another table, as shipped or from the given file.
    template <class I>
    const I& Table(std::string_view path = {}) {
        auto table = Tables::Load<I>(resources_, path);
        if (!table) throw DataError("there is no table for " + NameOf(IdOf<I>));
        asked_.push_back(table);
        return *table;
    }
    Resources& Files() { return resources_; }
    /// Runs the same checks for a record that the table only refers to.
    template <class T>
    void Follow(const T& record, const std::string& path) {
        follow_(&record, TypeOf<T>(), path, *this);
    }

private:
    Resources& resources_;
    std::string file_;
    bool isShipped_;
    const Follower& follow_;
    std::vector<std::string>& faults_;
    std::vector<std::shared_ptr<void>> asked_;
};

#define REGISTER_TABLE(Interface, Class, ...)                                                                          \
    [[maybe_unused]] static const bool isTable##Class = Tables::Register(TableClassOf<Interface, Class>(__VA_ARGS__));

template <class I, class T>
const TableClass& TableClassOf(BoundBy boundBy = BoundBy::Program) {
    static const TableClass table{IdOf<I>,
                                  boundBy,
                                  [](Container& container) { Tables::Bind<I>(container); },
                                  &TypeOf<T>,
                                  [](const std::shared_ptr<void>& table) -> std::shared_ptr<void> {
                                      return std::shared_ptr<I>(std::static_pointer_cast<T>(table));
                                  },
                                  [] {
                                      void (*check)(const void*, TableCheck&) = nullptr;
                                      if constexpr (requires(const T& t, TableCheck& c) { t.Check(c); })
                                          check = [](const void* table, TableCheck& c) {
                                              static_cast<const T*>(table)->Check(c);
                                          };
                                      return check;
                                  }()};
    return table;
}
