// How urgent a load or a download is: the smaller, the sooner.
#pragma once

namespace client {

enum AssetPRI {
    DownloadPRI_Necessary,
    DownloadPRI_Superlative,
    DownloadPRI_FromFile,  // these two also open their bundles at once
    DownloadPRI_Layout,
    DownloadPRI_High,
    DownloadPRI_Common,
    DownloadPRI_Low,
    DownloadPRI_VeryLow,  // from here on, downloads stay in the background
    DownloadPRI_Bottom,
    DownloadPRI_Max,
};

}  // namespace client
