namespace Tesmira.LocalServers;

/// <summary>The gateway's error codes: the kind in the highest four bits, then the group, then the number.</summary>
public enum ErrorCode : uint
{
    Fault = 0x1000_0001,
    NotFound = 0x1000_0002,
    DebugOnly = 0x1000_0003,

    /// <summary>The wallet holds too little. Features whose windows expect a code of their own pass that to the wallet.</summary>
    CannotPay = 0x3103_0004,

    /// <summary>A body that cannot be read.</summary>
    NotUnderstood = 0x3103_0001,

    /// <summary>A look that names something unknown, or something that the user does not own.</summary>
    LookRefused = 0x3103_0002,

    /// <summary>A user's image that is too large, incomplete or not an image.</summary>
    PictureRefused = 0x3103_0003,

    FormRefused = 0x3103_0020,

    /// <summary>The user has no look. The program shows them in that of a new user.</summary>
    NoLook = 0x1103_0064,
    UserNotFound = 0x1103_0068,

    /// <summary>No live of this id, or none that the user may change.</summary>
    NoLive = 0x3204_0001,

    /// <summary>The live is over; the program leaves it.</summary>
    LiveNotOpen = 0x3204_0005,

    /// <summary>The user may not say or change this in a live.</summary>
    CommentRefused = 0x3204_0010,

    GachaNotOpen = 0x3601_00CA,
    GachaCannotPay = 0x3601_00CB,

    /// <summary>A draw or a commodity no longer costs what the user saw.</summary>
    PriceChanged = 0x3601_00CE,
    FurnitureGachaNotOpen = 0x3607_02BE,
    FurnitureGachaNoCoins = 0x3607_02C0,
    FurnitureGachaNoTicket = 0x3607_02C1,
    RoomRefused = 0x3607_0001,

    /// <summary>The room was saved since the program read it; the program reads it again.</summary>
    RoomOutdated = 0x3607_0002,
    RoomDeleted = 0x3607_0003,

    /// <summary>The talk is over, or the user is not in it.</summary>
    NoTalk = 0x3205_0001,
    TalkFull = 0x3205_0002,

    /// <summary>The talk is between two others, or the user and a member don't meet, since one has blocked the other.</summary>
    TalkClosed = 0x3205_0003,

    /// <summary>The token is missing or wrong; the program ends the session.</summary>
    NoSession = 0x5101_0033,
}
