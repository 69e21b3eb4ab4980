/*
 * Gives callers one lasting object whose values can change: each property reads from the
 * environment object held at that moment, so a string copied from it goes stale after a switch.
 * SetConfiguration first chooses that object and then passes it the host's settings. Before the
 * first call, the development environment answers with its own defaults.
 */
namespace Tesmira.Core;

/// <summary>The one configuration that is injected everywhere. It switches its environment when the host does.</summary>
public sealed class ConfigurationAdapter : IConfiguration
{
    private IConfiguration _configuration = new ConfigurationLabo();

    public bool DebugMode => _configuration.DebugMode;
    public string Version => _configuration.Version;
    public StreamingType StreamingType => _configuration.StreamingType;
    public DeploymentTarget Env => _configuration.Env;
    public string AppGatewayServerUrl => _configuration.AppGatewayServerUrl;
    public string UserServerUrl => _configuration.UserServerUrl;
    public string StorageServerUrl => _configuration.StorageServerUrl;
    public string StorageOriginServerUrl => _configuration.StorageOriginServerUrl;
    public string ShareUrl => _configuration.ShareUrl;
    public string CdnUrlPrefix => _configuration.CdnUrlPrefix;
    public string ImageServerUrlPrefix => _configuration.ImageServerUrlPrefix;
    public string FendleServerUrl => _configuration.FendleServerUrl;
    public string FishingServerUrl => _configuration.FishingServerUrl;
    public string WorldServerUrl => _configuration.WorldServerUrl;
    public string GachaOddsUrlPrefix => _configuration.GachaOddsUrlPrefix;
    public string FurnitureGachaOddsUrlPrefix => _configuration.FurnitureGachaOddsUrlPrefix;
    public string AssetBundleVersion => _configuration.AssetBundleVersion;
    public string HttpHeaderDestination => _configuration.HttpHeaderDestination;

    /// <summary>Replaces the environment, which drops earlier overrides. If the new one is unknown, the current one stays.</summary>
    public void SetConfiguration(NativeConfiguration configuration)
    {
        // A listed target gets a new object even if the environment stays the same. Development
        // with server A, then Development with an empty server, ends at the built-in address; an
        // unlisted target with an empty server keeps A.
        _configuration = configuration.Environment switch
        {
            DeploymentTarget.Development => new ConfigurationLabo(),
            DeploymentTarget.QualityAssurance => new ConfigurationQA(),
            DeploymentTarget.Production => new ConfigurationProduction(),
            _ => _configuration,
        };
        // Has to follow the switch, because a new object starts without the host's settings.
        _configuration.SetConfiguration(configuration);
    }
}
