namespace Tesmira.Worlds;

/// <summary>What developers can set for the sample worlds.</summary>
public sealed class DebugTolvaneConfig
{
    public ReactiveProperty<WorldAvatarLoadMode> AvatarLoadMode { get; } = new(WorldAvatarLoadMode.Vrm);

    /// <summary>The size of the crowd; only the owner's setting applies.</summary>
    public ReactiveProperty<int> ExtraAvatarCount { get; } = new(10);
}
