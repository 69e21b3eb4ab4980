namespace Tesmira.Avatars;

/// <summary>The names of the stored poses.</summary>
public sealed class PoseMasterParameter : DataAsset
{
    [Authored]
    public IReadOnlyList<string> PoseList { get; set; } = [];
}
