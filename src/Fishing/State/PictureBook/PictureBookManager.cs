/*
 * Turns the server's picture book responses into records, from areas down to the fish of a
 * location and the details of one fish. PictureBookManager holds no list between calls, so each
 * call asks the adapter again and builds new objects. A missing list of areas or fish becomes an
 * empty one. The ids that a caller passes in are copied into the fish records, so each record can
 * be traced back to its page.
 */
namespace Tesmira.Fishing;

/// <summary>An area's page. <c>IsNew</c> above 0 means yes, here and below.</summary>
public sealed record PictureBookArea(int AreaId, string? NameLangKey, string? PeriodType, bool Limited, int IsNew, int CatchFishNum, int TotalFishNum)
{
    /// <summary>
    /// Redeclared because a positional property of a record can't be set after initialization; the
    /// initializer still takes the constructor's value. It counts towards the record's equality and
    /// hash code, so changing it while the record is in a hash set or is a dictionary key makes it
    /// unfindable there.
    /// </summary>
    public int IsNew { get; set; } = IsNew;
}

public sealed record PictureBookFish(
    int AreaId,
    int LocationId,
    int FishId,
    string? NameLangKey,
    int Fished,
    int IsNew,
    int Rarity,
    int CaughtFishNum
)
{
    /// <summary>
    /// Settable like the area's. A change stays in this instance only, and a newly requested list
    /// starts again from the server's value.
    /// </summary>
    public int IsNew { get; set; } = IsNew;
}

/// <summary>A fish's page. Its texts are text keys, except for the date.</summary>
public sealed record PictureBookFishDetail(
    int AreaId,
    int LocationId,
    int FishId,
    int FishNum,
    string? NameLangKey,
    string? FlavorText,
    string FlavorTextAuthor,
    int Rarity,
    int MaxSize,
    int MaxWeight,
    long MaxMedalNum,
    long OddsMedal,
    string RegisteredDate
);

/// <summary>Reads the pages of the picture book from the server.</summary>
public sealed class PictureBookManager(VodoAPIAdapter apiAdapter, PlayerManager playerManager)
{
    /// <summary>Without areas that have closed before the user caught anything there.</summary>
    public async Task<List<PictureBookArea>> UpdateAreaList(CancellationToken cancel) =>
        [
            .. from area in (await apiAdapter.GetAreaList(cancel)).Area ?? []
            where area.PeriodType != PeriodType.After.PeriodTypeName() || area.CatchFishNum != 0
            select new PictureBookArea(
                area.AreaId,
                area.NameLangKey,
                area.PeriodType,
                area.Limited,
                area.IsNew,
                area.CatchFishNum,
                area.TotalFishNum
            ),
        ];

    /// <summary>
    /// Passes the host's id, so a viewer asks with the owner's id and not with their own.
    /// </summary>
    public Task<List<LocationEntity>> UpdateAreaLocationList(int areaId, CancellationToken cancel) =>
        apiAdapter.GetAreaLocationList(areaId, playerManager.GetHostVodoPumloId(), cancel);

    /// <summary>
    /// Loads the area's whole list to pick out one spot, so for several spots a single call of
    /// UpdateAreaLocationList is cheaper. Null if no spot has the id.
    /// </summary>
    public async Task<LocationEntity?> GetLocationEntity(int areaId, int locationId, CancellationToken cancel) =>
        (await UpdateAreaLocationList(areaId, cancel)).Find(location => location.LocationId == locationId);

    public async Task<List<PictureBookFish>> UpdateLocationFishList(int areaId, int locationId, CancellationToken cancel) =>
        [
            .. from fish in (await apiAdapter.GetPictureBookLocationList(areaId, locationId, cancel)).LocationFish ?? []
            select new PictureBookFish(areaId, locationId, fish.FishId, fish.NameLangKey, fish.Fished, fish.IsNew, fish.Rarity, fish.CaughtFishNum),
        ];

    public async Task<PictureBookFishDetail> UpdateLocationFish(int areaId, int locationId, int fishId, CancellationToken cancel)
    {
        var fish = await apiAdapter.GetPictureBookFish(areaId, locationId, fishId, cancel);
        // The author's text key is the same for every fish, and the date is already formatted
        // here, so it must not be looked up as a key.
        return new(
            areaId,
            locationId,
            fishId,
            fish.FishNum,
            fish.NameLangKey,
            fish.FlavorTextLangKey,
            "picture_book_flavor_tag",
            fish.Rarity,
            fish.MaxSize,
            fish.MaxWeight,
            fish.MaxMedalNum,
            fish.OddsMedal,
            DateTimeUtility.GetJSTString(fish.RegisteredDate, "yyyy/MM/dd HH:mm:ss")
        );
    }
}
