#include "Runtime/Online/OnlinePrefs.h"

#include <algorithm>

#include "Engine/Split.h"
#include "Engine/Store.h"

namespace vantorel {

std::vector<std::string> OnlinePrefs::List(const char* key) {
    std::vector<std::string> ids;
    std::string text = Store::Text(key);
    for (std::string_view id : Split(text, ','))
        if (!id.empty()) ids.emplace_back(id);
    return ids;
}

bool OnlinePrefs::Holds(const char* key, const std::string& id) {
    std::vector<std::string> ids = List(key);
    return std::find(ids.begin(), ids.end(), id) != ids.end();
}

void OnlinePrefs::Push(const char* key, const std::string& id, size_t keep) {
    if (id.empty() || id.find(',') != id.npos) return;
    std::vector<std::string> ids = List(key);
    std::erase(ids, id);
    ids.push_back(id);
    std::string text;
    for (size_t i = ids.size() > keep ? ids.size() - keep : 0; i < ids.size(); i++)
        text += (text.empty() ? "" : ",") + ids[i];
    Store::SetText(key, text);
    Store::Save();
}

}  // namespace vantorel
