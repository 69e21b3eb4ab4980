namespace Tesmira.Core;

/// <summary>Which servers this program talks to.</summary>
public enum DeploymentTarget
{
    Development,
    QualityAssurance,
    Production,
}

/// <summary>How a broadcast is announced to the server.</summary>
public enum StreamingType
{
    Public,
    Sudden,
    Private,
    Debug,
}

/// <summary>Addresses and switches of the environment that the host chose. Every address ends with "/".</summary>
public interface IConfiguration
{
    bool DebugMode { get; }

    /// <summary>The program's version, as it is sent to servers.</summary>
    string Version { get; }
    StreamingType StreamingType { get; }
    DeploymentTarget Env { get; }
    string AppGatewayServerUrl { get; }
    string UserServerUrl { get; }
    string StorageServerUrl { get; }
    string StorageOriginServerUrl { get; }
    string ShareUrl { get; }
    string CdnUrlPrefix { get; }
    string ImageServerUrlPrefix { get; }
    string FendleServerUrl { get; }
    string FishingServerUrl { get; }
    string WorldServerUrl { get; }
    string GachaOddsUrlPrefix { get; }
    string FurnitureGachaOddsUrlPrefix { get; }
    string AssetBundleVersion { get; }
    string HttpHeaderDestination { get; }

    void SetConfiguration(NativeConfiguration configuration);
}
