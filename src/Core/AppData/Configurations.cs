namespace Tesmira.Core;

/// <summary>An environment whose servers all lie below one address.</summary>
public abstract class ConfigurationBase(string server) : IConfiguration
{
    /// <summary>Where all servers lie; ends with "/".</summary>
    protected string Server { get; set; } = server;

    public virtual bool DebugMode => true;
    public string Version => LibraryVersion.Read();
    public StreamingType StreamingType => StreamingType.Public;
    public virtual DeploymentTarget Env => DeploymentTarget.Development;
    public virtual string AppGatewayServerUrl => Server + "gateway/";
    public string UserServerUrl => Server + "users/";
    public string StorageServerUrl => Server + "storage/";
    public string StorageOriginServerUrl => Server + "origin/";
    public string ShareUrl => Server + "viewer/";
    public string CdnUrlPrefix => StorageServerUrl;
    public string ImageServerUrlPrefix => Server + "images/";
    public string FendleServerUrl => Server + "games/";
    public string GachaOddsUrlPrefix => Server + "gacha_odds/";
    public string FurnitureGachaOddsUrlPrefix => Server + "furniture_gacha_odds/";
    public virtual string AssetBundleVersion => "";
    public virtual string HttpHeaderDestination => "";

    public virtual void SetConfiguration(NativeConfiguration configuration) { }
}

/// <summary>Development. The host may name another gateway; all other servers are then its neighbours.</summary>
public sealed class ConfigurationLabo() : ConfigurationBase("https://dev.tesmira.example/")
{
    private bool _isDebug = true;
    private string? _gateway;
    private string _assetBundleVersion = "";
    private string _httpHeaderDestination = "";

    /// <summary>On a desktop this is where users live, so the host says whether errors show their details.</summary>
    public override bool DebugMode => _isDebug;
    public override string AppGatewayServerUrl => _gateway ?? base.AppGatewayServerUrl;
    public override string AssetBundleVersion => _assetBundleVersion;
    public override string HttpHeaderDestination => _httpHeaderDestination;

    public override void SetConfiguration(NativeConfiguration configuration)
    {
        _isDebug = configuration.IsDebug;
        if (configuration.DebugAppGatewayServerUrl is { Length: > 0 } gateway)
        {
            _gateway = gateway;
            Server = new Uri(gateway).GetLeftPart(UriPartial.Authority) + "/";
        }
        if (configuration.DebugAssetBundleVersion is { Length: > 0 } version)
            _assetBundleVersion = version;
        if (configuration.HttpHeaderDestination is { Length: > 0 } destination)
            _httpHeaderDestination = destination;
    }
}

/// <summary>Quality assurance. Features treat it like development.</summary>
public sealed class ConfigurationQA() : ConfigurationBase("https://qa.tesmira.example/");

public sealed class ConfigurationProduction() : ConfigurationBase("https://www.tesmira.example/")
{
    private string _httpHeaderDestination = "";

    public override bool DebugMode => false;
    public override DeploymentTarget Env => DeploymentTarget.Production;
    public override string HttpHeaderDestination => _httpHeaderDestination;

    public override void SetConfiguration(NativeConfiguration configuration)
    {
        if (configuration.HttpHeaderDestination is { Length: > 0 } destination)
            _httpHeaderDestination = destination;
    }
}
