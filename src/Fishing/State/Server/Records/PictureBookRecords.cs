/*
 * Holds the replies for the picture book: the fish of one area location, the details of a single
 * fish, and what has been unlocked or completed. The types are plain data without checks, and
 * their lists have no starting value, so a list may be null as well as empty. Names are language
 * keys that need a lookup before they are shown.
 */
namespace Tesmira.Fishing;

public sealed class PictureBookLocationListResponse : IResponse
{
    public int AreaLocationId { get; set; }
    public List<PictureBookLocationFish>? LocationFish { get; set; }
}

/// <summary>A fish on a spot's page. Flags above 0 mean yes.</summary>
public sealed class PictureBookLocationFish
{
    public int FishId { get; set; }
    public string? NameLangKey { get; set; }
    public int LocationId { get; set; }
    /// <summary>
    /// An int rather than a bool, so compare it with 0.
    /// </summary>
    public int Fished { get; set; }
    public int Rarity { get; set; }
    public int IsNew { get; set; }
    public int CaughtFishNum { get; set; }
}

public sealed class PictureBookFishGetResponse : IResponse
{
    public int FishId { get; set; }
    public int FishNum { get; set; }
    public string? NameLangKey { get; set; }
    public string? FlavorTextLangKey { get; set; }
    public int Rarity { get; set; }

    /// <summary>In centimetres.</summary>
    public int MaxSize { get; set; }

    /// <summary>In grams.</summary>
    public int MaxWeight { get; set; }
    public long MaxMedalNum { get; set; }
    public long OddsMedal { get; set; }
    public long RegisteredDate { get; set; }
}

/// <summary>Unlocked spots and completed areas that the user has not confirmed yet.</summary>
public sealed class PictureBookCompleteListResponse : IResponse
{
    public List<PictureBookUnlockLocationList>? LocationList { get; set; }
    public List<PictureBookCompleteItemList>? ItemList { get; set; }
}

/// <summary>
/// One unlocked spot, despite the name: the reply holds a list of these.
/// </summary>
public sealed class PictureBookUnlockLocationList
{
    public int AreaId { get; set; }
    public int AreaLocationId { get; set; }
    public int LocationId { get; set; }
    public string? LocationNameLangKey { get; set; }
}

public sealed class PictureBookCompleteItemList
{
    public int AreaId { get; set; }
    public string? AreaNameLangKey { get; set; }
    public int ItemId { get; set; }
    public string? ItemNameLangKey { get; set; }
    public long Amount { get; set; }
}

/// <summary>
/// Adds nothing to its base, so the inherited Success flag is the whole result.
/// </summary>
public sealed class PictureBookRewardReceiveResponse : SuccessResponse;

public sealed class PictureBookUnlockLocationResponse : SuccessResponse;
