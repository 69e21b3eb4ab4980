namespace Tesmira.Worlds;

/// <summary>Where the files of worlds and their API are. Every address ends with "/".</summary>
public sealed class WorldEnvironmentConfiguration(IConfiguration configuration)
{
    /// <summary>Only production has a delivery network in front of its storage.</summary>
    public string GameCdnUrlPrefix => configuration.Env == DeploymentTarget.Production ? configuration.WorldServerUrl + "cdn/" : GameUrlPrefix;

    public string GameUrlPrefix => configuration.WorldServerUrl + "files/";

    public string ApiUrlPrefix => configuration.WorldServerUrl + "api/";
}
