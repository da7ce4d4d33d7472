#include "Runtime/Render/InstanceBatch.h"

#include <gtest/gtest.h>

#include "Runtime/Render/Mats.h"

using namespace vantorel;

namespace {

using Batch = InstanceBatch<InstData>;

struct InstanceBatches : testing::Test {
    Batch Make(int capacity) { return Batch(Mats::UnitBox(), Material::Make(nullptr), capacity, true, true); }
    ~InstanceBatches() override {
        Warmup::On = false;
        BatchGroup::Hide = BatchGroup::NoShadow = 0;
        Draw::Forget();
    }
};

}  // namespace

TEST_F(InstanceBatches, UploadOnlyWhatChanged) {
    Batch batch = Make(900);
    batch.Draw();
    EXPECT_EQ(batch.uploads + batch.draws, 0);

    batch.count = 3;
    batch.MarkAll();
    batch.Draw();
    batch.Draw();
    EXPECT_EQ(batch.uploads, 1);
    EXPECT_EQ(batch.draws, 2);
    batch.Mark(5000);  // beyond the capacity
    batch.Flush();
    EXPECT_EQ(batch.uploads, 1);
}

TEST_F(InstanceBatches, GrowKeepsRecordsAndTheRegistrySmall) {
    const size_t before = GpuBuffers::Count();
    {
        Batch batch = Make(4);
        batch.count = 4;
        batch.data[3].SetColor({1, 2, 3, 0.3f}, 1);
        batch.Grow(5);
        EXPECT_EQ(batch.capacity, 8);
        batch.Grow(20);
        EXPECT_EQ(batch.capacity, 20);
        EXPECT_EQ(batch.data[3].color, Vec4(1, 2, 3, 1));
        EXPECT_EQ(GpuBuffers::Count(), before + 1);
        batch.Flush();
        EXPECT_EQ(batch.uploads, 1);
        GpuBuffers::ReleaseAll();
        batch.Dispose();
    }
    EXPECT_EQ(GpuBuffers::Count(), 0u);
}

TEST_F(InstanceBatches, WarmupDrawsEverythingOnce) {
    Batch batch = Make(4);
    batch.visible = false;
    Warmup::On = true;
    batch.Draw();
    EXPECT_EQ(batch.draws, 1);
    EXPECT_EQ(batch.count, 0);
    Warmup::On = false;
    batch.count = 1;
    batch.Draw();
    EXPECT_EQ(batch.draws, 1);
}

TEST_F(InstanceBatches, GroupsHideAndLoseShadows) {
    Batch batch = Make(4);
    batch.count = 1;
    batch.group = BatchGroup::Puffs;
    BatchGroup::NoShadow = BatchGroup::Puffs | BatchGroup::Debris;
    batch.Draw();
    EXPECT_EQ(batch.draws, 1);
    batch.shadowOnly = true;
    batch.Draw();
    EXPECT_EQ(batch.draws, 1);
    batch.shadowOnly = false;
    BatchGroup::Hide = BatchGroup::Puffs;
    batch.Draw();
    EXPECT_EQ(batch.draws, 1);
}

TEST(InstData, RowsAreTheMatrix) {
    InstData d;
    d.Set({1, 2, 3}, glm::angleAxis(1.5707964f, Vec3(0, 1, 0)), {2, 3, 4});
    Vec4 corner(1, 1, 1, 1);  // z turns to x, x to −z
    EXPECT_NEAR(glm::dot(d.r0, corner), 1 + 4, 1e-5f);
    EXPECT_NEAR(glm::dot(d.r1, corner), 2 + 3, 1e-5f);
    EXPECT_NEAR(glm::dot(d.r2, corner), 3 - 2, 1e-5f);
}
