/*
 * FetchAsync loads the catalogue and must succeed once before the inventory or a single piece is
 * asked for, because Furniture throws while Master is null. Both inventory methods go through
 * ReadAsync, which requests the inventory, joins it with the catalogue and publishes it as
 * MyInventory. The debug variant therefore replaces the user's inventory for all subscribers too.
 */
namespace Tesmira.Features;

/// <summary>Keeps the furniture catalogue for an hour, and the user's inventory joined with it.</summary>
public sealed class RoomFurnitureMasterService(RoomRepository roomRepository, ErrorHandler errorHandler, IConfiguration configuration)
{
    private const double CacheSeconds = 3600;

    private readonly ReactiveProperty<RoomFurnitureInventory?> _myInventory = new();
    /// <summary>
    /// Negative infinity makes the age check in FetchAsync fail until a first load has succeeded.
    /// </summary>
    private double _lastFetched = double.NegativeInfinity;
    private string _server = "";

    public RoomFurnitureMaster? Master { get; private set; }
    public RoomFurnitureInventory? MyInventory => _myInventory.Value;
    public Observable<RoomFurnitureInventory> MyInventorySubject => _myInventory.WhereNotNull();

    private IReadOnlyList<RoomFurnitureModel> Furniture =>
        Master?.FurnitureList ?? throw new InvalidOperationException("RoomFurnitureMaster is null, must be call InitAsync first.");

    /// <summary>Null if it can't be loaded. The failure isn't shown, since only the caller knows what it means for the user.</summary>
    public async Task<RoomFurnitureMaster?> FetchAsync(bool forceFetch, CancellationToken token)
    {
        // The catalogue contains absolute image URLs, which change when the servers are restarted.
        var server = configuration.AppGatewayServerUrl;
        // A catalogue loaded at second 100 is reused until just before second 3700, provided the
        // server's address is the same.
        if (!forceFetch && server == _server && App.Time.Real < _lastFetched + CacheSeconds)
            return Master;
        var response = await NetworkUtil.RetryAFewTimesAsync(roomRepository.GetRoomFurnitureMasterAsync, errorHandler, token);
        // Leaves Master, the time and the server untouched: an older catalogue stays readable
        // through Master although the caller gets null, and an expired one is requested again at
        // the next call.
        if (!response.Ok)
            return null;
        _lastFetched = App.Time.Real;
        _server = server;
        Master = response.Result;
        return Master;
    }

    public Task<APIResponse<RoomFurnitureInventory>> GetMyInventoryAsync(CancellationToken token) =>
        ReadAsync(static (inventory, furniture) => inventory.ApplyMaster(furniture), token);

    /// <summary>
    /// Outside the development environment it returns an error without a request, and MyInventory
    /// stays as it is.
    /// </summary>
    public async Task<APIResponse<RoomFurnitureInventory>> GetCompleteInventoryForDebugAsync(
        bool ignoreExternalUse,
        bool includeNoIcon,
        CancellationToken token
    ) =>
        configuration.Env == DeploymentTarget.Development
            ? await ReadAsync((inventory, furniture) => inventory.ApplyMasterAsCompleteInventory(furniture, ignoreExternalUse, includeNoIcon), token)
            : new(default(PumloError));

    public RoomFurnitureModel? GetFurnitureById(long furnitureId) => Furniture.FirstOrDefault(furniture => furniture.FurnitureId == furnitureId);

    public RoomFurnitureCustomTextureModel? GetCustomTexture(long furnitureId) => GetFurnitureById(furnitureId)?.CustomTexture;

    private async Task<APIResponse<RoomFurnitureInventory>> ReadAsync(
        Action<RoomFurnitureInventory, IReadOnlyList<RoomFurnitureModel>> join,
        CancellationToken token
    )
    {
        // Read before the request, so that a missing catalogue fails before anything is sent, and
        // the join uses this list even if FetchAsync replaces Master meanwhile.
        var furniture = Furniture;
        var response = await roomRepository.GetRoomFurnitureInventoryListAsync(token);
        if (response.Ok)
        {
            // The join changes the inventory in place and must precede publishing, so that
            // subscribers find items with their catalogue entries. After a failed request the
            // previous inventory remains.
            join(response.Result, furniture);
            _myInventory.OnNext(response.Result);
        }
        return response;
    }
}
