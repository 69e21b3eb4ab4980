namespace Tesmira.Core;

/// <summary>Codes of failures that happened on this side.</summary>
public static class ClientErrorCode
{
    /// <summary>An answer that is empty or cannot be read.</summary>
    public const uint JsonParseError = 7001;

    /// <summary>No answer at all.</summary>
    public const uint NetworkError = 8001;
    public const uint RequestEntityTooLarge = 8101;

    /// <summary>The live was ended while its owner was on air.</summary>
    public const uint LiveClosed = 12001;
    public const uint AssetClearError = 14001;

    /// <summary>A look that the user wears cannot be shown.</summary>
    public const uint LookBroken = 14101;

    /// <summary>A message that came without bytes.</summary>
    public const uint ProtobufParseError = 16001;
}

/// <summary>Codes of the servers: the kind in the highest four bits, a group in the next twelve, the code proper in the rest.</summary>
public static class ServerErrorCode
{
    public const uint AlreadyRegisteredAccount = 0x11020069;
    public const uint UserAccountDataGetFailed = 0x11030064;
    public const uint NoSessionData = 0x51010033;
    public const uint AlreadyBlockUser = 0x32080069;

    /// <summary>There is no such live.</summary>
    public const uint MediaIdEmpty = 0x32040001;

    /// <summary>The live is over.</summary>
    public const uint MediaNotOpen = 0x32040005;
    public const uint InvalidStartTime = 0x32040006;
    public const uint RestrictedDevice = 0x12040007;
    public const uint BlockedMedia = 0x32040009;

    /// <summary>What somebody says in a live is not passed on; the message tells them why.</summary>
    public const uint CommentRefused = 0x32040010;
    public const uint RequireApproveAgreement = 0x71000039;
    private const uint WithoutGroup = 0xF000FFFF;

    public static bool IsMaintenanceError(uint code) => (code & WithoutGroup) == 0x80000036;

    public static bool IsForceUpdateError(uint code) => (code & WithoutGroup) == 0x70000037;

    public static bool IsForceAssetUpdateError(uint code) => (code & WithoutGroup) == 0x70000038;
}
