#include <gtest/gtest.h>

#include <cstring>

#include "Runtime/App/R.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Duels/Duel.h"

using namespace vantorel;

// Everything that a recorded duel relies on, in one number.
static uint64_t Digest(int seed) {
    uint64_t digest = 14695981039346656037u;
    auto add = [&](const auto& value) {
        unsigned char bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        for (unsigned char byte : bytes) digest = (digest ^ byte) * 1099511628211u;
    };
    City city(Duel::Def(seed, true));
    R::Seed(seed);
    city.Generate();
    for (int column = 0; column < city.def.arena; column++) {
        std::shared_ptr<CityTile> tile = city.MakeTile(city.ArenaTx0() + column, 0);
        EXPECT_GT(tile->chunks.size(), 100u) << seed;
        for (const auto& chunk : tile->chunks) {
            add(chunk->home);
            add(chunk->value);
        }
    }
    return digest;
}

TEST(Arena, AHundredDuelCitiesAreTheSameEveryTime) {
    std::vector<uint64_t> first;
    for (int k = 0; k < 100; k++) first.push_back(Digest(Duel::DistrictFor(k)));
    for (int k = 0; k < 100; k++) EXPECT_EQ(Digest(Duel::DistrictFor(k)), first[k]) << k;
    EXPECT_NE(first[0], first[6]);
}
