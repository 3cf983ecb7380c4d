// Where the newest copy of a resource is on this device.
#pragma once

namespace client {

enum LocalResourceStatus {
    READ_STREAMINGASSETS,        // in the installed package
    READ_PERSISTENTDATA,         // a file in the writable folder
    READ_DATABASE_FROM_NET,      // in the database that was downloaded
    READ_DATABASE_FROM_PACKAGE,  // in one that the package brings
    RESOURCE_NOT_FOUND,
};

// The versions that each source has of one resource; 0 for none.
struct LocalVersions {
    int info = 0;  // of a downloaded file
    int net = 0;
    int package = 0;
    int json = 0;  // in the installed package's list
};

constexpr LocalResourceStatus newest_copy(const LocalVersions& v) {
    if (v.info == 0 && v.net == 0 && v.package == 0 && v.json == 0) return RESOURCE_NOT_FOUND;
    if (v.info >= v.net && v.info >= v.package && v.info >= v.json) return READ_PERSISTENTDATA;
    if (v.net > v.package && v.net >= v.json) return READ_DATABASE_FROM_NET;
    if (v.package >= v.net && v.package >= v.json) return READ_DATABASE_FROM_PACKAGE;
    return READ_STREAMINGASSETS;
}

}  // namespace client
