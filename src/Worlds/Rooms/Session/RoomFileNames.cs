/*
 * Gives the paths of the room's texts and sounds in one place, and plays a sound by its path:
 * PlayRoomSound adds RoomService.ServiceName, so callers pass only the path and a token.
 */
namespace Tesmira.Worlds;

/// <summary>Paths in the room's bundle.</summary>
public static class RoomAdditionalFileNames
{
    public const string DefaultRoomPlacement = "Additional/RoomTextAssets/DefaultRoomPlacement.json";
    public const string ProfileAvatarFullScreenCameraParameter = "Additional/RoomTextAssets/ProfileAvatarFullScreenCameraParameter.json";
    public const string ProfileAvatarHalfScreenCameraParameter = "Additional/RoomTextAssets/ProfileAvatarHalfScreenCameraParameter.json";
}

public static class RoomSoundFileNames
{
    public const string FurnitureAppear = "SE/furniture_appear.wav";
    public const string FurnitureDelete = "SE/furniture_delete.wav";
    public const string FurnitureScaleSounds = "SE/furniture_scale_sounds.wav";

    /// <summary>
    /// Returns at once, since the task is forgotten: callers cannot wait for the sound's end, and
    /// only the token still reaches it.
    /// </summary>
    public static void PlayRoomSound(this MultiGameSoundService sounds, string name, CancellationToken cancel) =>
        sounds.PlayAdditionalSeAsync(RoomService.ServiceName, name, 0, cancel).Forget();
}
