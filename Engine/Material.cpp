/*
 * Makes materials and switches their shader keywords, which are bits of one 64-bit mask. Each
 * construction, copying included, draws a new serial from one atomic counter, so a copy is told
 * apart from its source.
 */
#include "Engine/Material.h"

#include <atomic>
#include <set>
#include <utility>

#include "Engine/Draw/Keywords.h"
#include "Engine/Log.h"

namespace vantorel {

static uint32_t NextSerial() {
    static std::atomic<uint32_t> last{0};
    return ++last;
}

// The queue asks this->shader because the parameter has been moved from by then; this relies on
// shader being declared before queue.
Material::Material(ShaderRef shader, std::string name)
    : name(std::move(name)),
      shader(std::move(shader)),
      queue(this->shader ? this->shader->queue : 2000),
      serial(NextSerial()) {}

Material::Material(const Material& other)
    : Properties(other),
      name(other.name),
      shader(other.shader),
      queue(other.queue),
      serial(NextSerial()),
      keywords(other.keywords) {}

void Material::Keyword(std::string_view keyword, bool on) {
    uint64_t bit = Keywords::Bit(keyword);
    if (on && shader && !(shader->keywordBits & bit)) {
        // Reports each pair of shader and keyword once, not on every call. The bit is set all the
        // same.
        static std::set<std::pair<int, uint64_t>> said;
        if (said.emplace(shader->serial, bit).second)
            Log::Error("[shader] " + shader->name + " knows no keyword " + std::string(keyword));
    }
    keywords = on ? keywords | bit : keywords & ~bit;
}

bool Material::HasKeyword(std::string_view keyword) const { return keywords & Keywords::Bit(keyword); }

}  // namespace vantorel
