using Tesmira.Core;

namespace Tesmira.Avatars;

/// <summary>How avatars are loaded. Developers can change it.</summary>
public sealed class AvatarLoadConfig(AppDataHolder appDataHolder)
{
    /// <summary>How long the old character stays while the new one is built.</summary>
    public TimeSpan ReleaseDelay { get; set; } = TimeSpan.FromMilliseconds(appDataHolder.RemoteConfig.CurrentValue.AvatarReleaseDelayMilliseconds);

    /// <summary>Keeps a development build from trying the spring tables that artists have uploaded.</summary>
    public bool DisableLoadDynamicCsvFromUploader { get; set; }
}

/// <summary>A developer's switches for VRM characters.</summary>
public sealed class DebugVrmConfig
{
    public bool EnableVrmCache { get; set; }
    public bool ForceUseVrm { get; set; }
}
