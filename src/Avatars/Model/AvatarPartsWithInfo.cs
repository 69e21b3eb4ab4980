namespace Tesmira.Avatars;

/// <summary>A look as the parts that are worn, ready to be built.</summary>
public readonly record struct AvatarPartsWithInfo(string Name, int Id, IReadOnlyList<Part>? Parts)
{
    private const string SpecialVrmAvatarNameSuffix = "-vrm";

    public bool IsValid => Parts != null;

    /// <summary>Whether the look is shown as a VRM character.</summary>
    public bool IsSpecialVrmAvatar => IsSpecialVrmAvatarName(Name);

    public static bool IsSpecialVrmAvatarName(string? name) => name?.EndsWith(SpecialVrmAvatarNameSuffix, StringComparison.Ordinal) == true;

    public static string ToSpecialVrmAvatarName(string name) => IsSpecialVrmAvatarName(name) ? name : name + SpecialVrmAvatarNameSuffix;

    public static string ToDefaultAvatarName(string name) => IsSpecialVrmAvatarName(name) ? name[..^SpecialVrmAvatarNameSuffix.Length] : name;
}

/// <summary>What an avatar on stage is asked to show: a saved look, or parts.</summary>
public readonly record struct UserAvatarOrParts
{
    public UserAvatarOrParts(UserAvatar userAvatar) => UserAvatar = userAvatar;

    public UserAvatarOrParts(AvatarPartsWithInfo parts) => Parts = parts;

    public UserAvatar? UserAvatar { get; }
    public AvatarPartsWithInfo Parts { get; }
}

/// <summary>An item that is put on over a look.</summary>
public sealed record AdditionalPartsSet(int Id, string ColorId);

public enum AvatarLoadMode
{
    /// <summary>Looks are put together from their parts.</summary>
    Original,

    /// <summary>Looks are shown as VRM characters.</summary>
    Vrm,
}
