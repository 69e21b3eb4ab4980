namespace Engine;

/// <summary>Why an asset or a bundle could not be loaded.</summary>
public sealed class AssetLoadException(string assetName, AssetLoadError kind, string message, Exception? cause = null) : Exception(message, cause)
{
    public string AssetName => assetName;
    public AssetLoadError Kind => kind;

    /// <summary>The server said that it is under maintenance.</summary>
    public bool InMaintenance { get; init; }

    /// <summary>The server does not have the file, or has another version than the one in the list.</summary>
    public bool IsMissing { get; init; }

    /// <summary>Something went wrong inside the server, which may be about this file alone.</summary>
    public bool HasServerFailed { get; init; }

    /// <summary>The server refused the credentials.</summary>
    public bool Refused { get; init; }
}

public enum AssetLoadError
{
    Undefined,
    AssetBundleListIsNotReady,
    NotContained,
    CrcMismatched,
    DownloadFailed,
    AssetLoadFailed,
    NullAssetFound,
    NoAssetBundleFoundInList,
    FailedToLoadDependentBundles,
    NotContainedAssetBundle,
}
