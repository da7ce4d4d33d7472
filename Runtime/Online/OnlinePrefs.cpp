#include "Runtime/Online/OnlinePrefs.h"

#include <algorithm>

#include "Engine/Store.h"

namespace vantorel {

std::vector<std::string> OnlinePrefs::List(const char* key) {
    std::vector<std::string> ids;
    std::string text = Store::Text(key);
    for (size_t from = 0; from < text.size();) {
        size_t to = std::min(text.find(',', from), text.size());
        if (to > from) ids.push_back(text.substr(from, to - from));
        from = to + 1;
    }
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
