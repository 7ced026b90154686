// The program's files. Any thread may use them. What can't be read or written is an IOError.
#pragma once

#include "core/Bytes.h"
#include "core/FunctionRef.h"

#include <cstdio>
#include <memory>
#include <string>
#include <vector>

namespace engine {

namespace Files {

// Both without a trailing "/". The data come with the program and are only read; the other folder is the program's own,
// and no other user may look into it.
const std::string& dataFolder();
const std::string& persistentFolder();
std::string documentsFolder();                             // the user's own
void setFolders(std::string data, std::string persistent); // before other threads run; makes the second

bool exists(const std::string& path);
bool isFolder(const std::string& path);
std::vector<std::string> list(const std::string& folder); // names, sorted; none when it isn't there

QuenCore::Bytes read(const std::string& path);
std::string readText(const std::string& path);
void read(const std::string& path, QuenCore::FunctionRef<void(QuenCore::ByteView piece)> take); // piece by piece

// Creates the file, or replaces it as a whole; its folder too. See FileWriter for what comes in pieces.
void write(const std::string& path, QuenCore::ByteView content);

void makeFolder(const std::string& path); // and those above it
void remove(const std::string& path);     // a file; nothing happens when there is none
// What a FileWriter has left in this folder because its program was stopped. Others may be writing there: what was
// written to within the hour stays.
void removeUnfinished(const std::string& folder);

} // namespace Files

// Writes a file that appears under its name only when it is whole.
class FileWriter {
public:
    explicit FileWriter(std::string path);
    ~FileWriter(); // removes what wasn't finished

    void write(QuenCore::ByteView piece);
    void finish();

private:
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    std::string path_;
    std::string unfinished_; // the name until then
    std::unique_ptr<std::FILE, Close> file_;
};

} // namespace engine
