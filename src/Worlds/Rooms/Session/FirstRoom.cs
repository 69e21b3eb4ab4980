namespace Tesmira.Worlds;

/// <summary>The furnished room with which every user begins, and which others see until the user has saved one.</summary>
public sealed class FirstRoom(MultiGameResourceManager resources)
{
    public async Task<RoomShowroomPlacements> LoadAsync(CancellationToken cancel)
    {
        var file = await resources.LoadAssetAsync<TextAsset>(RoomService.ServiceName, RoomAdditionalFileNames.DefaultRoomPlacement, cancel);
        return (file != null ? RoomShowroomPlacements.Parse(file.Text) : null) ?? throw new RoomLoadException("The first room cannot be read.");
    }
}
