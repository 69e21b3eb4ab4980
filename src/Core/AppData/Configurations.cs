/*
 * Builds the addresses of an environment from a base address and fixed paths. Server picks the
 * base: the host's ServerUrl if there is one, else the address that the subclass passes to the
 * constructor. Paths are appended as they are, so the base must end with "/". Values are computed
 * at each read, so what SetConfiguration merges into Host shows at the next one. Subclasses
 * override only what differs.
 */
namespace Tesmira.Core;

/// <summary>An environment whose servers all lie below one address: its own, or the one at which the host runs them.</summary>
public abstract class ConfigurationBase(string ownServer) : IConfiguration
{
    protected const string DevelopmentServer = "https://dev.tesmira.example/";

    public virtual bool DebugMode => true;
    public string Version => LibraryVersion.Read();
    public StreamingType StreamingType => StreamingType.Public;
    public virtual DeploymentTarget Env => DeploymentTarget.Development;
    public virtual string AppGatewayServerUrl => Server + "gateway/";
    public virtual string UserServerUrl => Server + "users/";
    public virtual string StorageServerUrl => Server + "pumlo-lab-assets/";
    public virtual string StorageOriginServerUrl => Server + "pumlo-lab-public-origin/";
    public string ShareUrl => Server + "viewer/";
    /// <summary>
    /// Goes through the virtual property, so a subclass that overrides StorageServerUrl moves this
    /// prefix too, unless it overrides both.
    /// </summary>
    public virtual string CdnUrlPrefix => StorageServerUrl;
    public string ImageServerUrlPrefix => Server + "images/";
    public string FendleServerUrl => Server + "games/";
    public string FishingServerUrl => Server + "fishing/";
    public string WorldServerUrl => Server + "worlds/";
    public string GachaOddsUrlPrefix => Server + "gacha_odds/";
    public string FurnitureGachaOddsUrlPrefix => Server + "furniture_gacha_odds/";
    public virtual string AssetBundleVersion => "";
    public virtual string HttpHeaderDestination => Host.HttpHeaderDestination;

    /// <summary>The host's latest settings.</summary>
    protected NativeConfiguration Host { get; private set; } = new();

    protected string Server => FirstNonEmpty(Host.ServerUrl, ownServer);

    /// <summary>Settings that the host leaves empty keep their values.</summary>
    public void SetConfiguration(NativeConfiguration configuration) =>
        Host = new NativeConfiguration
        {
            ServerUrl = FirstNonEmpty(configuration.ServerUrl, Host.ServerUrl),
            DebugAppGatewayServerUrl = FirstNonEmpty(configuration.DebugAppGatewayServerUrl, Host.DebugAppGatewayServerUrl),
            DebugAssetBundleVersion = FirstNonEmpty(configuration.DebugAssetBundleVersion, Host.DebugAssetBundleVersion),
            HttpHeaderDestination = FirstNonEmpty(configuration.HttpHeaderDestination, Host.HttpHeaderDestination),
        };

    /// <summary>
    /// Only the exact empty string counts as unset; white space is returned as a value.
    /// </summary>
    protected static string FirstNonEmpty(string value, string fallback) => value != "" ? value : fallback;
}

/// <summary>Development. The host may name another gateway and other content.</summary>
public sealed class ConfigurationLabo() : ConfigurationBase(DevelopmentServer)
{
    /// <summary>
    /// The debug gateway is used whole, without "gateway/" appended, and wins over ServerUrl. With
    /// gateway G/ and server S/, the gateway is G/ while users stay at S/users/.
    /// </summary>
    public override string AppGatewayServerUrl => FirstNonEmpty(Host.DebugAppGatewayServerUrl, base.AppGatewayServerUrl);
    public override string AssetBundleVersion => Host.DebugAssetBundleVersion;
}

/// <summary>Quality assurance: development with a gateway and users of its own.</summary>
public sealed class ConfigurationQA() : ConfigurationBase(DevelopmentServer)
{
    public override string AppGatewayServerUrl => QAServer + "gateway/";
    public override string UserServerUrl => QAServer + "users/";
    /// <summary>
    /// Hides the value from the host, even when it sends one.
    /// </summary>
    public override string HttpHeaderDestination => "";

    /// <summary>
    /// Once the host names a server, this equals Server and everything lies below one address.
    /// Without one, gateway and users go to this fallback, and the rest stays on the development
    /// server.
    /// </summary>
    private string QAServer => FirstNonEmpty(Host.ServerUrl, "https://qa.tesmira.example/");
}

/// <summary>
/// Reads neither debug setting of the host, so only ServerUrl can move the addresses.
/// </summary>
public sealed class ConfigurationProduction() : ConfigurationBase(ConfigurationCdn.ProductionServer)
{
    public override bool DebugMode => false;
    public override DeploymentTarget Env => DeploymentTarget.Production;
    public override string StorageServerUrl => Server + "tesmira-assets/";
    public override string StorageOriginServerUrl => Server + "origin/";
    /// <summary>
    /// Differs from the base class, where this prefix equals StorageServerUrl.
    /// </summary>
    public override string CdnUrlPrefix => StorageOriginServerUrl;
}
