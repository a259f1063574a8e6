// Two faces in the same plane flicker, because each pixel shows now one and now the other. These tests find them.

#include "building/constructions_service.h"
#include "camera/world_picture.h"
#include "engine/display/art.h"
#include "model/component_text.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/match_play.h"
#include "scenarios/harness/shipped_places.h"

namespace {

// Looks for flicker by taking a picture of a scene, sorting its opaque triangles by plane and
// reporting pairs of differently coloured triangles that cover the same visible area. Look must
// run first, since it fills the planes and objects that InOneAnother reads. Add files each
// triangle in world space under a rounded plane, and keeps the inverse matrix of its object.
// InOneAnother compares triangles of equal or adjoining planes, takes their common area from
// Shared and drops places that IsHidden finds inside an object. The tests turn each remaining pair
// of meshes into a failure.
struct Facet {
    std::array<Vector3, 3> corners;
    Vector3 normal;
    Color color;
    size_t thing; // index in the picture
};

class HutFacesScenario : public PlayTest {
protected:
    // Call it once in a test, after all objects are in place. It adds to planes_ without emptying
    // it, so after a second call old facets would hold indices into a picture that has been
    // replaced.
    void Look() {
        Engine& engine = Game().engine;
        art_ = std::make_unique<Art>(engine.resources);
        seen_ = TakePicture(engine, art_->palette, Daylight(engine.resources));
        for (size_t i = 0; i < seen_.instances.size(); i++) Add(i);
    }
    /// Returns texts such as "brick and hallWalls at …, towards …", one for each pair of meshes.
    std::set<std::string> InOneAnother() const {
        // The key is the pair of meshes, so two meshes that meet in many triangles give one text,
        // with the first place found.
        std::map<std::pair<std::string, std::string>, std::string> found;
        auto compare = [&](const Facet& one, const Facet& other) {
            if (Difference(one.color, other.color) < 0.03f) return;
            auto place = Shared(one, other);
            // The point is moved 4 mm out of the face, to where a viewer would see it. If that
            // lies inside an object, nobody can see the flicker.
            if (!place || IsHidden(*place + one.normal * 0.004f)) return;
            // Sorting the names gives one key whichever mesh comes first. The result refers to the
            // strings in seen_, so MeshOf must return a reference.
            auto meshes = std::minmax(MeshOf(one), MeshOf(other));
            found.try_emplace(
                meshes, Format("{0} and {1} at {2}, towards {3}", meshes.first, meshes.second, *place, one.normal));
        };
        for (auto& [plane, facets] : planes_) {
            // Rounding can part two faces that almost touch: distances of 1.0004 and 1.0006 become
            // 1000 and 1001. Looking one step up is enough, as the lower plane of such a pair
            // finds the upper.
            auto next = planes_.find({plane[0], plane[1], plane[2], plane[3] + 1}); // a millimetre further
            for (size_t i = 0; i < facets.size(); i++) {
                for (size_t j = i + 1; j < facets.size(); j++) compare(facets[i], facets[j]);
                if (next == planes_.end()) continue;
                for (const Facet& other : next->second) compare(facets[i], other);
            }
        }
        std::set<std::string> texts;
        for (auto& [meshes, text] : found) texts.insert(text);
        return texts;
    }

private:
    const std::string& MeshOf(const Facet& facet) const { return seen_.instances[facet.thing].mesh; }

    void Add(size_t number) {
        const Picture::Instance& thing = seen_.instances[number];
        auto mesh = art_->meshes.Find(thing.mesh);
        EXPECT_TRUE(mesh) << "there is no mesh " << thing.mesh;
        constexpr float Below = -100; // pools keep unused objects there, all in one place
        // Instances that return here do not reach things_ either, so a transparent one hides
        // nothing behind it.
        if (!mesh || thing.color.a < 1 || thing.isAtHand || thing.matrix.Position().y < Below) return;
        for (const Mesh::Face& face : mesh->faces) {
            Facet facet{{}, {}, face.color, number};
            for (size_t i = 0; i < 3; i++) facet.corners[i] = thing.matrix.Point(face.corners[i]);
            // The length of this product is twice the area of the triangle, so the limit of 0.002
            // drops those under 0.001 square metres, including degenerate ones that have no
            // normal.
            Vector3 across = (facet.corners[1] - facet.corners[0]).Cross(facet.corners[2] - facet.corners[0]);
            if (across.Magnitude() < 0.002f || face.color.a < 1) continue;
            facet.normal = across.Normalized();
            constexpr float Eyes = 1.6f;                                       // metres above the ground
            if (facet.normal.y < -0.5f && facet.corners[0].y < Eyes) continue; // nobody sees it from below
            facet.color = {face.color.r * thing.color.r, face.color.g * thing.color.g, face.color.b * thing.color.b};
            constexpr float Turns = 200, Millimetre = 1000;
            auto round = [](float value) { return static_cast<int>(std::lround(value)); };
            // A floor at height 1.25 that faces up gets the key 0, 200, 0, 1250. Its underside
            // would get 0, -200, 0, -1250, so faces that are back to back are never compared.
            planes_[{round(facet.normal.x * Turns), round(facet.normal.y * Turns), round(facet.normal.z * Turns),
                     round(facet.normal.Dot(facet.corners[0]) * Millimetre)}]
                .push_back(facet);
        }
        things_.push_back({thing.matrix.Inverse(), mesh});
    }
    static float Difference(const Color& one, const Color& other) {
        return std::abs(one.r - other.r) + std::abs(one.g - other.g) + std::abs(one.b - other.b);
    }
    /// Returns the middle of the area that both faces cover, or none if the area is too small to see.
    static std::optional<Vector3> Shared(const Facet& one, const Facet& other) {
        constexpr float Least = 0.0008f; // square metres
        // Starts with the whole other triangle and cuts it along each edge of the first. What
        // remains is the common area, with no corners if they are apart.
        std::vector<Vector3> shape(other.corners.begin(), other.corners.end());
        for (size_t i = 0; i < 3 && !shape.empty(); i++) {
            // The normal follows the order of the corners, so its product with an edge points into
            // the triangle.
            Vector3 from = one.corners[i], inwards = one.normal.Cross(one.corners[(i + 1) % 3] - from);
            std::vector<Vector3> cut;
            for (size_t k = 0; k < shape.size(); k++) {
                Vector3 here = shape[k], next = shape[(k + 1) % shape.size()];
                float in = inwards.Dot(here - from), nextIn = inwards.Dot(next - from);
                if (in >= 0) cut.push_back(here);
                // The signs differ here, so the divisor is not zero. With 3 inside and -1 outside,
                // the cut is at 3 / 4 of the way.
                if ((in >= 0) != (nextIn >= 0)) cut.push_back(Lerp(here, next, in / (in - nextIn)));
            }
            shape = std::move(cut);
        }
        Vector3 sum, across;
        for (size_t k = 0; k < shape.size(); k++) {
            sum = sum + shape[k];
            // Adds up a fan of triangles around the first corner, again at twice their area.
            if (k > 1) across = across + (shape[k - 1] - shape[0]).Cross(shape[k] - shape[0]);
        }
        // An empty shape has no area and returns here, before the division by its size.
        if (across.Magnitude() / 2 < Least) return {};
        return sum / static_cast<float>(shape.size());
    }
    /// Whether the place is inside an object.
    bool IsHidden(const Vector3& place) const {
        return std::ranges::any_of(things_, [&](const Thing& thing) {
            // The bounds are those of the untransformed mesh, so the place is brought to the mesh
            // instead. The parts decide, as the whole box may also span empty space.
            Vector3 within = thing.toMesh.Point(place);
            return thing.mesh->box.Contains(within) &&
                   std::ranges::any_of(thing.mesh->parts, [&](const Bounds& part) { return part.Contains(within); });
        });
    }

    struct Thing {
        Matrix34 toMesh;
        std::shared_ptr<const Mesh> mesh;
    };
    std::unique_ptr<Art> art_;
    ::Picture seen_;
    std::vector<Thing> things_;
    std::map<std::array<int, 4>, std::vector<Facet>> planes_;
};

// The parameter is in a subclass because the hut test uses TEST_F, which supplies none.
class FacesScenario : public HutFacesScenario, public testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Places, FacesScenario, testing::ValuesIn(ShippedPlaces()),
                         [](auto& scene) { return scene.param; });

TEST_P(FacesScenario, SurfacesInALocationDoNotOverlap) {
    if (GetParam() == "WaveModeLocation") LoadWaveMode(GetParam());
    else Load(GetParam());
    DestroyZombies();
    Look();
    for (const std::string& pair : InOneAnother()) ADD_FAILURE() << pair;
}

TEST_F(HutFacesScenario, SurfacesInAHutDoNotOverlap) {
    using enum EObjectType;
    Load("TestLocation");
    DestroyZombies();
    auto& factory = SceneServices().Resolve<IFurnitureFactory>();
    // Takes the first container on the ground, so the location must have at least one.
    GameEntity& ground =
        **GameWorld()
              .GetGroup(GameMatcher::AllOf(GameMatcher::ConstructionContainer(), GameMatcher::OnGround()))
              .begin();
    for (int x : {0, 6})
        for (int y : {0, 2}) factory.Create(ground, WoodenFloor, {x, y, 60}, {});
    factory.Create(ground, EObjectType::Door, {0, 0, 57}, {});
    factory.Create(ground, WoodenWall, {6, 0, 57}, {});
    factory.Create(ground, Ladder, {12, 0, 60}, {});
    Pause(1);
    Look();
    for (const std::string& pair : InOneAnother()) ADD_FAILURE() << pair;
}

} // namespace
