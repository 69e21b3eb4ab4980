using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Tesmira.Core;

/// <summary>What the host hands over: who is signed in, where the servers are, what to open.</summary>
public sealed class AppData
{
    public NativeSession Session { get; set; } = new();
    public NativeConfiguration Configuration { get; set; } = new();
    public NativeState NativeState { get; set; } = new();
    public LaunchOption LaunchOption { get; set; } = new();
    public ExperimentalSettings ExperimentalSettings { get; set; } = new();

    /// <summary>Feature flags and settings from the server, as text.</summary>
    public Dictionary<string, string> RemoteConfig { get; set; } = [];

    /// <summary>Reads the host's document. Keys and sections that are missing or null keep their defaults, unknown ones are ignored.</summary>
    public static AppData Parse(string json)
    {
        var document = JsonNode.Parse(json)?.AsObject() ?? [];
        Remove(document, static value => value is null);
        foreach (var (name, section) in document)
            if (section is JsonObject members)
                Remove(members, value => value is null || (name == nameof(RemoteConfig) && value.GetValueKind() != JsonValueKind.String));
        return document.Deserialize<AppData>()!;
    }

    private static void Remove(JsonObject members, Func<JsonNode?, bool> isUnwanted)
    {
        foreach (var (key, _) in members.Where(member => isUnwanted(member.Value)).ToArray())
            members.Remove(key);
    }
}

/// <summary>Who is signed in. Its texts go to the configured servers only, never into a log.</summary>
public sealed class NativeSession
{
    public string SessionId { get; set; } = "";
    public string SessionToken { get; set; } = "";

    [JsonPropertyName("pumloId")]
    public string PumloId { get; set; } = "";
    public string Xuid { get; set; } = "";
    public string DeviceKey { get; set; } = "";
}

public sealed class NativeConfiguration
{
    public bool IsDebug { get; set; }
    public DeploymentTarget Environment { get; set; }

    /// <summary>The base address of the servers when the host runs them itself, ending with "/". Applies in every environment.</summary>
    public string ServerUrl { get; set; } = "";

    /// <summary>In development, the gateway to use instead.</summary>
    public string DebugAppGatewayServerUrl { get; set; } = "";
    public string DebugAssetBundleVersion { get; set; } = "";
    public string HttpHeaderDestination { get; set; } = "";
    public GraphicQuality GraphicQuality { get; set; } = GraphicQuality.High;
    public TargetFrameRate TargetFrameRate { get; set; } = TargetFrameRate.FPS30;
    public AvatarImageHashKeys AvatarImageHashKeys { get; set; } = new();
}

/// <summary>The keys for the hash of an uploaded avatar image, one for each product. The servers choose them.</summary>
public sealed class AvatarImageHashKeys
{
    public string AvatarStamp { get; set; } = "";
    public string ReactionStamp { get; set; } = "";
    public string MiniAvatar { get; set; } = "";
}

public sealed class NativeState
{
    public int Coin { get; set; }
    public int CoinCampaignStatus { get; set; }
    public long CountDownCoinCampaignEndTime { get; set; }
    public string Region { get; set; } = "";
    public string Language { get; set; } = "";
    public bool MicMuted { get; set; }
    public bool ShowViewerUi { get; set; }
}

public sealed class ExperimentalSettings
{
    public bool SoundSourceLocalization { get; set; }
    public bool HideGestureEmoteInputUi { get; set; }
    public bool MediaPipeFaceTracking { get; set; }
    public bool AllowSuperHighFrameRate { get; set; }
}
