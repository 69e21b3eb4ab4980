namespace Tesmira.Core;

/// <summary>Codes of the servers: the kind in the highest four bits, a group in the next twelve, the code proper in the rest.</summary>
public static class ServerErrorCode
{
    public const uint GemIsInsufficient = 0x32050002;
    public const uint AlreadyRegisteredAccount = 0x11020069;
    public const uint ErrUserAcoountDataGetFailed = 0x11030064;
    public const uint ErrUserAccountDataNotFound = 0x11030068;
    public const uint ErrCritAuthVerifyFailed = 0x41010032;
    public const uint ErrCrit3rdAuthVerifyFailed = 0x41020032;
    public const uint PointIsInsufficient = 0x32060002;
    public const uint NoSessionData = 0x51010033;
    public const uint AlreadyBlockUser = 0x32080069;
    public const uint InvalidStartTime = 0x32040006;
    public const uint MediaNotOpen = 0x32040005;
    public const uint MediaIdEmpty = 0x32040001;
    public const uint RestrictedDevice = 0x12040007;
    public const uint BlockedMedia = 0x32040009;
    public const uint RequireApproveAgreement = 0x71000039;
    public const uint GachaCoinOrTicketIsNotEnough = 0x360100CB;
    public const uint GachaIdNotAvailableNow = 0x360100CA;
    public const uint GachaConsumeTypeNotAvailableNow = 0x360100CE;
    public const uint FurnitureGachaCoinIsNotEnough = 0x360702C0;
    public const uint FurnitureGachaTicketIsNotEnough = 0x360702C1;
    public const uint FurnitureGachaIdNotAvailableNow = 0x360702BE;

    /// <summary>Another program of the same user has saved the room since it was read.</summary>
    public const uint RoomOutdated = 0x36070002;
    public const uint RoomDeleted = 0x36070003;

    /// <summary>A comment in a live was rejected; the error's message tells the author why.</summary>
    public const uint CommentRefused = 0x32040010;

    private const uint WithoutGroup = 0xF000FFFF;

    public enum ErrorType
    {
        Sever = 1,
        SeverCritical,
        Client,
        ClientCritical,
        Authorize,
        Restrict,
        Upgrade,
        Service,
    }

    public enum ErrorCode
    {
        InMaintenance = 54,
        UnAllowVersion,
        UnAllowAssetVersion,
    }

    public static uint CreateServerErrorCode(ErrorType errorType, ErrorCode errorCode) => (uint)errorType << 28 | (ushort)errorCode;

    public static bool IsMaintenanceError(uint code) => Is(code, ErrorType.Service, ErrorCode.InMaintenance);

    public static bool IsForceUpdateError(uint code) => Is(code, ErrorType.Upgrade, ErrorCode.UnAllowVersion);

    public static bool IsForceAssetUpdateError(uint code) => Is(code, ErrorType.Upgrade, ErrorCode.UnAllowAssetVersion);

    private static bool Is(uint code, ErrorType errorType, ErrorCode errorCode) =>
        (code & WithoutGroup) == CreateServerErrorCode(errorType, errorCode);
}
