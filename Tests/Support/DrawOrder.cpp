#include "Tests/Support/DrawOrder.h"

#include <cctype>
#include <map>
#include <set>
#include <string_view>

namespace vantorel::test {

namespace {

constexpr size_t None = static_cast<size_t>(-1);

const std::set<std::string_view> drawsOfR = {"Value", "Range", "Int", "Chance", "Sign", "Pick"};
const std::set<std::string_view> control = {"if", "while", "for", "switch", "catch"};

struct Token {
    std::string_view text;
    int line;
    size_t group = None;  // the bracket that opens the innermost group around it
};

struct Group {
    size_t close = None;
    bool block = false;    // statements in braces: a body of its own, not a part of the expression around it
    bool control = false;  // the brackets after if, while, for
};

struct File {
    const SourceFile* source;
    std::vector<Token> tokens;
    std::map<size_t, Group> groups;        // by the index of the opening bracket
    std::map<size_t, std::string> bodies;  // function or lambda that a block belongs to
};

bool IsName(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Splits C++ into names, numbers and signs; texts, comments and preprocessor lines are left out.
std::vector<Token> Split(std::string_view text) {
    std::vector<Token> tokens;
    int line = 1;
    bool lineStart = true;
    for (size_t i = 0; i < text.size();) {
        size_t from = i;
        char c = text[i];
        if (c == '\n') {
            ++line, ++i, lineStart = true;
            continue;
        }
        if (std::isspace(static_cast<unsigned char>(c))) {
            ++i;
            continue;
        }
        if (text.substr(i, 2) == "//" || (c == '#' && lineStart)) {
            while (i < text.size() && text[i] != '\n') i += text[i] == '\\' ? 2 : 1;
        } else if (text.substr(i, 2) == "/*") {
            i = std::min(text.find("*/", i + 2), text.size() - 2) + 2;
        } else if (text.substr(i, 3) == "R\"(") {
            i = std::min(text.find(")\"", i), text.size() - 2) + 2;
        } else if (c == '"' || c == '\'') {
            for (++i; i < text.size() && text[i] != c; ++i) i += text[i] == '\\';
            ++i;
        } else {
            if (IsName(c))
                while (i < text.size() && (IsName(text[i]) || (text[i] == '\'' && std::isdigit(c)))) ++i;
            else if (std::string_view two = text.substr(i, 2); two == "&&" || two == "||" || two == "::" || two == "->")
                i += 2;
            else
                ++i;
            tokens.push_back({text.substr(from, i - from), line});
        }
        i = std::min(i, text.size());
        for (size_t k = from; k < i; ++k) line += text[k] == '\n';
        lineStart = false;
    }
    return tokens;
}

File Read(const SourceFile& source) {
    File file{&source, Split(source.text), {}, {}};
    auto& tokens = file.tokens;
    std::vector<size_t> open;
    std::map<size_t, size_t> openerOf;  // of a closing bracket
    for (size_t i = 0; i < tokens.size(); ++i) {
        std::string_view text = tokens[i].text;
        bool closes = text == ")" || text == "]" || text == "}";
        if (closes && !open.empty()) {
            file.groups[open.back()].close = i;
            openerOf[i] = open.back();
            open.pop_back();
        }
        tokens[i].group = open.empty() ? None : open.back();
        if (text == ";" && !open.empty() && tokens[open.back()].text == "{") file.groups[open.back()].block = true;
        if (text == "(" || text == "[" || text == "{") {
            file.groups[i].control = text == "(" && i > 0 && control.contains(tokens[i - 1].text);
            open.push_back(i);
        }
    }

    // Whose body a block is: name (…) const {, or name = [&](…) {.
    for (auto& [opener, group] : file.groups) {
        if (!group.block) continue;
        size_t i = opener;
        while (i > 0 && (tokens[i - 1].text == "const" || tokens[i - 1].text == "override")) --i;
        if (i < 2) continue;
        size_t before = i - 1;
        if (tokens[before].text == ")") {
            before = openerOf[before];
            if (before == 0 || file.groups[before].control) continue;
            --before;
        }
        if (tokens[before].text == "]") {
            before = openerOf[before];
            if (before >= 2 && tokens[before - 1].text == "=") file.bodies[opener] = tokens[before - 2].text;
        } else if (IsName(tokens[before].text[0])) {
            file.bodies[opener] = tokens[before].text;
        }
    }
    return file;
}

bool IsDraw(const File& file, size_t i, const std::set<std::string, std::less<>>& drawing) {
    auto& tokens = file.tokens;
    if (i + 1 >= tokens.size() || tokens[i + 1].text != "(" || !IsName(tokens[i].text[0])) return false;
    if (i >= 2 && tokens[i - 1].text == "::" && tokens[i - 2].text == "R") return drawsOfR.contains(tokens[i].text);
    if (!drawing.contains(tokens[i].text)) return false;
    // A definition or declaration: its brackets are followed by a body, or a type stands before the name.
    size_t close = file.groups.at(i + 1).close;
    bool body = close != None && close + 1 < tokens.size() && tokens[close + 1].text == "{";
    bool typed =
        i > 0 && (IsName(tokens[i - 1].text[0]) || tokens[i - 1].text == ">") && tokens[i - 1].text != "return";
    return !body && !typed;
}

// The function or lambda in whose body a token stands, by its opening brace.
size_t BodyOf(const File& file, size_t i) {
    for (size_t group = file.tokens[i].group; group != None; group = file.tokens[group].group)
        if (file.bodies.contains(group)) return group;
    return None;
}

std::set<std::string, std::less<>> NamesThatDraw(const std::vector<File>& files) {
    std::set<std::string, std::less<>> drawing;
    for (bool grown = true; grown;) {
        std::map<std::string, std::pair<int, int>> count;  // definitions of a name, and those that draw
        for (const File& file : files) {
            std::set<size_t> drawers;
            for (size_t i = 0; i < file.tokens.size(); ++i)
                if (IsDraw(file, i, drawing)) drawers.insert(BodyOf(file, i));
            for (auto& [opener, name] : file.bodies) {
                ++count[name].first;
                count[name].second += drawers.contains(opener);
            }
        }
        grown = false;
        for (auto& [name, n] : count)
            if (n.first == n.second) grown |= drawing.insert(name).second;
    }
    return drawing;
}

bool Ordered(const File& file, size_t a, size_t b) {
    auto& tokens = file.tokens;
    // Arguments are there before the function that gets them draws.
    for (size_t group = tokens[b].group; group != None; group = tokens[group].group)
        if (group == a + 1) return true;

    // The innermost group around both, and the tokens of that level between which they lie.
    std::set<size_t> aroundA;
    for (size_t group = tokens[a].group;; group = tokens[group].group) {
        aroundA.insert(group);
        if (group == None) break;
    }
    size_t common = tokens[b].group;
    while (!aroundA.contains(common)) {
        if (file.groups.at(common).block) return true;
        common = tokens[common].group;
    }
    for (size_t group = tokens[a].group; group != common; group = tokens[group].group)
        if (file.groups.at(group).block || file.groups.at(group).control) return true;

    bool call = common != None && tokens[common].text != "{" && !file.groups.at(common).control;
    bool ordered = false;
    for (size_t i = a; i < b; ++i) {
        if (tokens[i].group != common) continue;
        std::string_view text = tokens[i].text;
        if (text == ";") return true;
        if (text == ",") {
            if (call) return false;
            ordered = true;
        }
        if (text == "&&" || text == "||" || text == "?" || text == ":") ordered = true;
    }
    return ordered;
}

}  // namespace

std::vector<std::string> FindUnorderedDraws(const std::vector<SourceFile>& sources) {
    std::vector<File> files;
    for (const SourceFile& source : sources) files.push_back(Read(source));
    auto drawing = NamesThatDraw(files);

    std::vector<std::string> found;
    for (const File& file : files) {
        size_t last = None;
        for (size_t i = 0; i < file.tokens.size(); ++i) {
            if (!IsDraw(file, i, drawing)) continue;
            if (last != None && !Ordered(file, last, i))
                found.push_back(file.source->name + ":" + std::to_string(file.tokens[i].line) + ": " +
                                std::string(file.tokens[last].text) + ", " + std::string(file.tokens[i].text));
            last = i;
        }
    }
    return found;
}

}  // namespace vantorel::test
