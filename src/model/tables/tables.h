// Settings tables: what the rules of play read their numbers from. docs/tables.md shows how one is made.
//
// An interface says what can be asked, a class in a .cpp holds the described rows, and `data/tables/<Class>.json` fills
// them. `REGISTER_TABLE(IWeaponBase, WeaponBase)` behind the class does the rest. A table of one kind of match, of one
// store or of scenes only is registered with `BoundBy::Installer`, and its installer names it.
#pragma once

#include "engine/container/container.h"
#include "engine/data/resources.h"
#include "engine/log/log.h"
#include "model/tables/rows.h"

// --- what a lookup does on a miss ---

struct TableError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// The row, or an error: `OrThrow(FindRow(…), "[{0}] No weapon {1}", "WeaponBase", type)`.
template <class Row, class... Args>
const Row& OrThrow(const Row* row, std::string_view format, const Args&... args) {
    if (!row) throw TableError(Format(format, args...));
    return *row;
}
/// The row; without one an error is logged and null comes back.
template <class Row, class... Args>
const Row* OrLog(const Row* row, std::string_view format, const Args&... args) {
    if (!row) Log::Error(format, args...);
    return row;
}

// --- loading ---

class TableCheck;

enum class BoundBy { Program, Installer };

/// A class of tables, known by its interface and by its name.
struct TableClass {
    TypeId contract;
    BoundBy boundBy;
    void (*bind)(Container& container);
    const TypeInfo& (*type)();
    std::shared_ptr<void> (*asContract)(const std::shared_ptr<void>& table);
    void (*check)(const void* table, TableCheck& check); // null if it has no relations of its own

    std::string_view Name() const { return type().fields().name; }
};

class Tables {
public:
    static bool Register(const TableClass& table);

    /// The shipped table, or one of the same class from another file, such as "BaseGameLoop/Door/LockedDoorBaseTest".
    /// None if there is no such file; `DataError` if it is broken.
    template <class I>
    static std::shared_ptr<I> Load(Resources& resources, std::string_view path = {}) {
        return std::static_pointer_cast<I>(Load(IdOf<I>, resources, path));
    }
    /// One that comes from elsewhere.
    template <class I>
    static std::shared_ptr<I> FromJson(const Json& json) {
        return std::static_pointer_cast<I>(FromJson(IdOf<I>, json));
    }

    /// Binds a table as one instance; a substitute goes before it.
    template <class I>
    static Binder<I> Bind(Container& container, std::string_view path = {}) {
        return container.Bind<I>().FromSubstitute(Load<I>(container.Resolve<Resources>(), path));
    }

    /// Binds every table that no installer names.
    static void BindAll(Container& container);

    /// Reads every table below `data/tables` and `data/BaseGameLoop` and follows all that they name. Gives the faults.
    static std::vector<std::string> Check(Resources& resources);

    /// For fields that name other files of the shipped data.
    static Resources& ResourcesOf(const JsonReader& reader);

private:
    /// Without a name the first class behind the contract.
    static const TableClass& ClassOf(TypeId contract, std::string_view name = {});
    static std::shared_ptr<void> Load(TypeId contract, Resources& resources, std::string_view path);
    static std::shared_ptr<void> FromJson(TypeId contract, const Json& json);
};

/// For relations that marks cannot say: a table class may have `void Check(TableCheck& check) const`.
class TableCheck {
public:
    /// Follows what a value names; gives the faults with the path to each.
    using Follower =
        std::function<void(const void* value, const TypeInfo& type, const std::string& path, TableCheck& check)>;

    TableCheck(Resources& resources, std::string file, bool isShipped, const Follower& follow,
               std::vector<std::string>& faults)
        : resources_(resources), file_(std::move(file)), isShipped_(isShipped), follow_(follow), faults_(faults) {}

    template <class... Args>
    void Expect(bool holds, std::string_view format, const Args&... args) {
        if (!holds) faults_.push_back(file_ + ": " + Format(format, args...));
    }
    /// The game's own table must know every member of an enumeration:
    /// `check.ExpectEach<EEnemyType>("{0} has no looks", [&](EEnemyType type) { return Find(type); })`
    template <DescribedEnum E, class Has>
    void ExpectEach(std::string_view format, const Has& has) {
        if (!isShipped_) return;
        for (E member : AllOf<E>()) Expect(static_cast<bool>(has(member)), format, member);
    }
    /// The game's own table, not one that stands in for it.
    bool IsShipped() const { return isShipped_; }
    /// Another table, as shipped or from that file.
    template <class I>
    const I& Table(std::string_view path = {}) {
        auto table = Tables::Load<I>(resources_, path);
        if (!table) throw DataError("the table behind " + NameOf(IdOf<I>) + " is missing");
        asked_.push_back(table);
        return *table;
    }
    /// What else is shipped.
    Resources& Files() { return resources_; }
    /// The same checks for a record that the table only refers to.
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
