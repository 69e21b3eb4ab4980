/*
 * Defines the picture book calls: three reads for a location page, a single fish and the
 * completion notices, and two posts that unlock a location and collect a reward. Each request
 * record fixes the path and verb through its base record, and the API class after it ties the
 * request to its response. The reads override GetMockResponse with data from Samples; the posts
 * leave it to FishingApi.
 */
namespace Tesmira.Fishing;

public sealed record PictureBookLocationListRequest(int AreaId, int LocationId) : GetRequest("picturebook/location/list");

public sealed class PictureBookLocationListApi : FishingApi<PictureBookLocationListRequest, PictureBookLocationListResponse>
{
    public override PictureBookLocationListResponse GetMockResponse() => Samples.BookPage();
}

public sealed record PictureBookFishGetRequest(int AreaId, int LocationId, int FishId) : GetRequest("picturebook/fish/get");

public sealed class PictureBookFishGetApi : FishingApi<PictureBookFishGetRequest, PictureBookFishGetResponse>
{
    public override PictureBookFishGetResponse GetMockResponse() => Samples.BookFish();
}

public sealed record PictureBookCompleteListRequest() : GetRequest("picturebook/complete/list");

public sealed class PictureBookCompleteListApi : FishingApi<PictureBookCompleteListRequest, PictureBookCompleteListResponse>
{
    public override PictureBookCompleteListResponse GetMockResponse() => Samples.BookNotices();
}

public sealed record PictureBookUnlockLocationRequest(int AreaId, int LocationId) : PostRequest("picturebook/unlock/location");

public sealed class PictureBookUnlockLocationApi : FishingApi<PictureBookUnlockLocationRequest, PictureBookUnlockLocationResponse>;

/// <summary>
/// A reward is asked for by area alone, while the unlock above needs both the area and the location
/// within it.
/// </summary>
public sealed record PictureBookRewardReceiveRequest(int AreaId) : PostRequest("picturebook/reward/receive");

public sealed class PictureBookRewardReceiveApi : FishingApi<PictureBookRewardReceiveRequest, PictureBookRewardReceiveResponse>;
