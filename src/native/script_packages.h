// The script package reader: knows the scripts of all packages that it was given, and hands them
// out one by one, deciphered and inflated.
//
//     native::ScriptPackages* packages = native::PackageAnalyserNew();
//     native::SetEncryptSeed(packages, key_file_text);    // only when there is a key file
//     native::ParsePackageFile(packages, "scripts.pak");
//     if (native::GetFileBuff(packages, "lua_source/main.lua", &bytes, &length)) {
//         ...
//         native::FreeHGlobal(bytes);
//     }
//
// When two packages hold the same path, the one read later wins. A package is checked whole before
// any of its scripts is known: one that is missing, cut off or damaged changes nothing. Its file
// stays open, and only its index is kept in memory; scripts are read when they are asked for. A
// leading "/" of a script's path doesn't count. One thread at a time.
#pragma once

#include <cstdint>

namespace native {

class ScriptPackages;

ScriptPackages* PackageAnalyserNew();
void DestroyInstance(ScriptPackages* packages);

// The seed of the packages read from now on: the text of their writer's key file.
void SetEncryptSeed(ScriptPackages* packages, const char* seed);

// True when the package at that path, or in memory, was read.
bool ParsePackageFile(ScriptPackages* packages, const char* path);
bool ParsePackageFile2(ScriptPackages* packages, const char* bytes, std::int32_t length);

// Forgets every package, but not the seed.
void ClearLuaPak(ScriptPackages* packages);

bool IsFileExist(const ScriptPackages* packages, const char* path);

// The plain bytes of a script. The caller frees them; false leaves a null buffer.
bool GetFileBuff(ScriptPackages* packages, const char* path, std::uint8_t** buffer,
                 std::int32_t* length);
void FreeHGlobal(std::uint8_t* buffer);

}  // namespace native
