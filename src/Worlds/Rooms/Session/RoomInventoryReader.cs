namespace Tesmira.Worlds;

/// <summary>Reads the furniture that the user has, and their rooms; developers can choose to have all of it.</summary>
public sealed class RoomInventoryReader(
    RoomFurnitureMasterService masterService,
    ErrorHandler errorHandler,
    NativeEventInputBroadcaster broadcaster,
    IConfiguration configuration,
    Preference preference
)
{
    /// <summary>Retries each time the user has closed the error, unless the server refuses.</summary>
    public async Task<RoomFurnitureInventory> ReadAsync(CancellationToken cancel) =>
        await NetworkUtil.RetryUntilRefusedAsync(UpdateAsync, errorHandler, cancel) is { Ok: true } read
            ? read.Result
            : throw new RoomLoadException("The inventory cannot be read.");

    /// <summary>Reads the inventory again whenever the host says that it has changed.</summary>
    public void Follow(CancellationToken cancel) =>
        broadcaster
            .NativeEventInputMissionNotifyFurnitureUpdated.SubscribeAwait(
                async (_, _) => errorHandler.ThrowError(await UpdateAsync(cancel)),
                AwaitOperation.Switch
            )
            .RegisterTo(cancel);

    private Task<APIResponse<RoomFurnitureInventory>> UpdateAsync(CancellationToken cancel) =>
        configuration.Env == DeploymentTarget.Development && preference.GetInt(PreferenceKey.DebugFurnitureInventory) is (1 or 2) and var level
            ? masterService.GetCompleteInventoryForDebugAsync(ignoreExternalUse: level == 2, includeNoIcon: level == 2, cancel)
            : masterService.GetMyInventoryAsync(cancel);
}
