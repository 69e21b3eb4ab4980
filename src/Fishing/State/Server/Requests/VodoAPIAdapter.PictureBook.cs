/*
 * Puts the ids of areas, locations and fish into request objects and sends them through
 * RequestWithErrorHandle. The replies are returned as they come and nothing is kept here, so a
 * caller that needs the state after an unlock or a received reward has to take it from the reply
 * or ask again.
 */
namespace Tesmira.Fishing;

// The picture book.
public sealed partial class VodoAPIAdapter
{
    public Task<PictureBookLocationListResponse> GetPictureBookLocationList(int areaId, int locationId, CancellationToken token) =>
        RequestWithErrorHandle(new PictureBookLocationListApi { Request = new(areaId, locationId) }, token);

    public Task<PictureBookFishGetResponse> GetPictureBookFish(int areaId, int locationId, int fishId, CancellationToken token) =>
        RequestWithErrorHandle(new PictureBookFishGetApi { Request = new(areaId, locationId, fishId) }, token);

    public Task<PictureBookCompleteListResponse> GetPictureBookCompleteList(CancellationToken token) =>
        RequestWithErrorHandle(new PictureBookCompleteListApi { Request = new() }, token);

    /// <summary>
    /// The request is built once, before the first attempt, so a retry sends the same ids.
    /// </summary>
    public Task<PictureBookUnlockLocationResponse> PostPictureBookUnlockLocation(int areaId, int locationId, CancellationToken token) =>
        RequestWithErrorHandle(new PictureBookUnlockLocationApi { Request = new(areaId, locationId) }, token);

    public Task<PictureBookRewardReceiveResponse> PostPictureBookRewardReceive(int areaId, CancellationToken token) =>
        RequestWithErrorHandle(new PictureBookRewardReceiveApi { Request = new(areaId) }, token);
}
