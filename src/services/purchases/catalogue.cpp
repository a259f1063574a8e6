/*
 * Holds the tables behind the store: the products of two platforms, the icons of products and
 * categories, and the list of categories. The rows come from table data through `FIELDS`, and the
 * lookups search them by key. Both product tables share their code in one base class and differ
 * only in their name and data. Where a table has a `Check`, it looks for mistakes in the rows that
 * the lookups would otherwise meet in the running game.
 */
#include "services/purchases/catalogue.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"

namespace {

// The pointers that the lookups return lead into `products`, so they are valid only as long as the
// table exists and its rows stay in place.
class AInAppDatabase : public IInAppDatabase {
protected:
    std::vector<InAppProduct> products;

    explicit AInAppDatabase(std::string_view name) : name_(name) {}

public:
    const std::vector<InAppProduct>& GetProducts() const override { return products; }

    // A missing product is logged with the name of the table, which tells the two platforms apart,
    // and gives null. Callers must be ready for that.
    const InAppProduct* GetProduct(EProductName productName) const override {
        auto* product = FindRow(products, &InAppProduct::productName, productName);
        return OrLog(product, "[{0}] Cannot find product {1}", name_, productName);
    }

    // A product can hold several rewards of one type: amounts of 50 and 25 give 75. Without such a
    // reward the total is 0.
    int GetTotalRewardAmountByType(const InAppProduct& product, ERewardType rewardType) const override {
        int total = 0;
        for (const RewardVo& reward : product.rewards)
            if (reward.rewardType == rewardType) total += reward.amount;
        return total;
    }

    std::vector<const InAppProduct*> GetSortedProductsWithReward(ERewardType rewardType) const override {
        std::vector<const InAppProduct*> found;
        for (const InAppProduct& product : products)
            for (const RewardVo& reward : product.rewards)
                if (product.isFrictionless && reward.rewardType == rewardType) found.push_back(&product);
        // Sorts by the total amount of this reward type, not by single rewards. Products with
        // equal totals keep their order in the table: totals of 100, 20 and 20 become the two with
        // 20 as they stood, then 100.
        std::ranges::stable_sort(found, {},
                                 [&](auto* product) { return GetTotalRewardAmountByType(*product, rewardType); });
        return found;
    }

    const InAppProduct* GetProductById(std::string_view productId) const override {
        auto* product = FindRow(products, &InAppProduct::productId, std::string(productId));
        return OrLog(product, "[{0}] Cannot find product {1}", name_, productId);
    }

    // This list is fixed in code and does not follow the `StoreCategoryList` table. A new category
    // must be added here as well as to the enum. The vector is static, so the returned reference
    // stays valid.
    const std::vector<ECategoryType>& CategoriesExceptNone() const override {
        static const std::vector<ECategoryType> categories{ECategoryType::Money, ECategoryType::Best,
                                                           ECategoryType::Equipment};
        return categories;
    }

    void Check(TableCheck& check) const {
        // The views point into the product IDs of the table, which does not change during the
        // check.
        std::set<std::string_view> ids;
        for (const InAppProduct& product : products) {
            check.Expect(!product.rewards.empty(), "{0} has no rewards", product.productName);
            // `insert` reports false for an ID that is already in the set, so the second product
            // with that ID is the one that fails.
            check.Expect(ids.insert(product.productId).second, "two products have the ID {0}", product.productId);
            for (const RewardVo& reward : product.rewards) {
                bool namesObject = reward.objectType != EObjectType::None,
                     isObject = reward.rewardType == ERewardType::Object;
                // An object must be named exactly when the reward is of the type `Object`. An
                // `Object` reward with the object type `None` fails, and so does a reward of
                // another type that names an object.
                check.Expect(reward.amount > 0 && namesObject == isObject, "{0} has an impossible reward: {1}",
                             product.productName, reward);
            }
        }
    }

private:
    // A view, so the constructor needs a text that outlives the table, such as the literals below.
    std::string_view name_;
};

struct GoogleInAppDatabase final : AInAppDatabase {
    GoogleInAppDatabase() : AInAppDatabase("GoogleInAppDatabase") {}
    FIELDS(GoogleInAppDatabase, products)
};

struct AppleInAppDatabase final : AInAppDatabase {
    AppleInAppDatabase() : AInAppDatabase("AppleInAppDatabase") {}
    FIELDS(AppleInAppDatabase, products)
};

struct ProductIcon {
    EProductName productName{};
    std::shared_ptr<const Sprite> icon;
    FIELDS(ProductIcon, (productName, Key()), icon)
};

struct ProductIconsBase final : IStoreProductIcons {
    std::vector<ProductIcon> productIcons;

    // Null can also mean that the product has a row whose icon is empty; in that case nothing is
    // logged.
    std::shared_ptr<const Sprite> Get(EProductName productName) const override {
        auto* row = OrLog(FindRow(productIcons, &ProductIcon::productName, productName),
                          "[ProductIconsBase] Cannot find icon by product {0}", productName);
        return row ? row->icon : nullptr;
    }

    FIELDS(ProductIconsBase, productIcons)
};

struct CategoryIcon {
    ECategoryType categoryType{};
    std::shared_ptr<const Sprite> icon;
    FIELDS(CategoryIcon, (categoryType, Key()), icon)
};

struct StoreCategoryIconsBase final : IStoreCategoryIcons {
    std::vector<CategoryIcon> categoryIcons;

    // Stricter than the product icons: a missing row throws, so the result can be dereferenced
    // directly.
    std::shared_ptr<const Sprite> Get(ECategoryType categoryType) const override {
        return OrThrow(FindRow(categoryIcons, &CategoryIcon::categoryType, categoryType),
                       "[StoreCategoryIconsBase] Cannot find icon by category {0}", categoryType)
            .icon;
    }

    // Covers every category that the store lists, so that `Get` does not throw for its tabs. It
    // asks only for a row, not for a sprite in it.
    void Check(TableCheck& check) const {
        for (ECategoryType category : check.Table<IStoreCategoryList>().Categories())
            check.Expect(FindRow(categoryIcons, &CategoryIcon::categoryType, category), "{0} has no icon", category);
    }

    FIELDS(StoreCategoryIconsBase, categoryIcons)
};

struct StoreCategoryList final : IStoreCategoryList {
    std::vector<ECategoryType> categories;

    const std::vector<ECategoryType>& Categories() const override { return categories; }

    FIELDS(StoreCategoryList, categories)
};

} // namespace

// Two tables implement `IInAppDatabase`, so the choice between them is left to an installer.
REGISTER_TABLE(IInAppDatabase, GoogleInAppDatabase, BoundBy::Installer)
REGISTER_TABLE(IInAppDatabase, AppleInAppDatabase, BoundBy::Installer)
REGISTER_TABLE(IStoreProductIcons, ProductIconsBase, BoundBy::Installer)
REGISTER_TABLE(IStoreCategoryIcons, StoreCategoryIconsBase, BoundBy::Installer)
REGISTER_TABLE(IStoreCategoryList, StoreCategoryList)
