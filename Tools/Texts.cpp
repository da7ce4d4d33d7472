// Compares the texts that players read in the code with the translation tables. Run it in the repository's folder.
//
//     tool_texts            one line for each language that lacks some, or holds some that nothing uses any more
//     tool_texts CODE       the lines that the table of that language lacks, ready to be filled in

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>

#include "Engine/Files.h"
#include "Runtime/App/L.h"

using namespace vantorel;

// Walks over one source file and collects the keys of all texts that pass through L.
class Collector {
public:
    Collector(std::string_view code, std::set<std::string>& keys) : code(code), keys(keys) {}

    void Run() {
        for (size_t found; (found = code.find("L::", at)) != code.npos;) {
            at = found + 3;
            if (found > 0 && (std::isalnum(code[found - 1]) || code[found - 1] == '_')) continue;
            if (InComment(found)) continue;
            if (Take("T(") || Take("F(") || Take("N(")) {
                Keep(Literal());
            } else if (Take("Tc(")) {
                std::string context = Literal();
                if (Take(",")) Keep(context + "::" + Literal());
            } else if (Take("P(")) {
                SkipArgument();
                std::string one = Literal();
                if (Take(",")) Keep(one + "|" + Literal());
            }
        }
    }

private:
    std::string_view code;
    std::set<std::string>& keys;
    size_t at = 0;

    bool InComment(size_t place) const {
        size_t line = code.rfind('\n', place) + 1;
        return code.substr(line, place - line).find("//") != code.npos;
    }
    void Space() {
        while (at < code.size() && std::isspace(static_cast<unsigned char>(code[at]))) at++;
    }
    bool Take(std::string_view word) {
        Space();
        if (!code.substr(at).starts_with(word)) return false;
        at += word.size();
        return true;
    }
    void SkipArgument() {
        for (int depth = 0; at < code.size() && (depth > 0 || code[at] != ','); at++)
            depth += (code[at] == '(') - (code[at] == ')');
        Take(",");
    }
    // Neighbouring literals are one, as the compiler sees them. Escapes stay as they are: tables use the same ones.
    std::string Literal() {
        std::string text;
        for (Space(); at < code.size() && code[at] == '"'; Space()) {
            for (at++; at < code.size() && code[at] != '"'; at++) {
                if (code[at] == '\\' && ++at < code.size() && code[at] != '"') text += '\\';
                text += code[at];
            }
            at++;
        }
        return text;
    }
    void Keep(const std::string& key) {
        if (!key.empty() && key != "|") keys.insert(key);
    }
};

static std::set<std::string> TextsInCode(const std::filesystem::path& folder) {
    std::set<std::string> keys;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        std::string ending = entry.path().extension();
        if (ending != ".h" && ending != ".cpp") continue;
        if (std::optional<std::string> code = Files::ReadText(entry.path())) Collector(*code, keys).Run();
    }
    return keys;
}

static std::set<std::string> KeysOf(const std::filesystem::path& table) {
    std::set<std::string> keys;
    std::string text = Files::ReadText(table).value_or("");
    for (size_t from = 0; from < text.size();) {
        size_t to = std::min(text.find('\n', from), text.size()), tab = text.find('\t', from);
        if (tab < to && text.compare(from, 2, "# ") != 0) keys.insert(text.substr(from, tab - from));
        from = to + 1;
    }
    return keys;
}

int main(int count, char** arguments) {
    std::set<std::string> used = TextsInCode("Runtime");
    std::string_view wanted = count > 1 ? arguments[1] : "";
    for (const char* language : L::CODES) {
        if (std::string_view(language) == "en" || (!wanted.empty() && wanted != language)) continue;
        std::set<std::string> known = KeysOf("Assets/Loc/" + std::string(language) + ".txt");
        int lacking = 0, unused = 0;
        for (const std::string& key : used) {
            if (known.count(key)) continue;
            lacking++;
            if (!wanted.empty()) std::printf("%s\t\n", key.c_str());
        }
        for (const std::string& key : known) unused += !used.count(key);
        if (wanted.empty() && lacking + unused > 0)
            std::printf("warning: the %s table lacks %d of %zu texts and holds %d that nothing uses\n", language,
                        lacking, used.size(), unused);
    }
}
