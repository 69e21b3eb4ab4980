using Tesmira.Avatars;

namespace Tesmira.Desktop;

/// <summary>Journey steps that show what the avatar on stage can do, without going through windows.</summary>
internal static class StageSteps
{
    private static AvatarModerator Avatar =>
        App.Scene.GetAll<AvatarModerator>().First(avatar => avatar.AvatarType == AvatarType.Local && avatar.CharacterView != null);

    /// <summary>Moves the camera to a prepared position, such as Near or Far.</summary>
    [Step("camera")]
    public static void Camera(string position)
    {
        var avatar = Avatar;
        var zoomer = App.Scene.Get<CameraZoomer>()!;
        zoomer.ResetZoom(Enum.Parse<CameraPosition>(position), avatar.Original, avatar.Owner, avatar.CharacterView.GetTransform(Bone.Head));
    }

    /// <summary>The face of the user's avatar is seen, on stage or in a world, in the half of the screen that sheets leave free.</summary>
    [Step("face-shows")]
    public static Task FaceShows(Journey journey) =>
        AvatarSight.WaitAsync(
            journey,
            static () =>
            {
                var avatar = MainInstaller.View.Resolve<AvatarManagerService>().FindAvatar(HostApp.Current.PumloId) ?? Avatar;
                // While a look changes there is no body, and between two views no camera.
                if (avatar.CharacterView?.GetTransform(Bone.Head) is not { } head)
                    throw new InvalidOperationException("The avatar is being dressed.");
                var camera = FacesOnScreen.CameraOf(head) ?? throw new InvalidOperationException("No camera shows the avatar.");
                var screenPoint = camera.ToScreen(head.Position) / new Vector3(camera.PixelSize, 1);
                if (Vector3.Dot(avatar.Owner.Forward, camera.Owner.Position - head.Position) < 0)
                    throw new InvalidOperationException("One sees the avatar from behind.");
                return screenPoint is { X: > 0.1f and < 0.9f, Y: > 0.5f and < 1, Z: > 0 }
                    ? avatar
                    : throw new InvalidOperationException($"{camera.Owner.Name} has the face at {screenPoint}.");
            }
        );

    /// <summary>The points of the screen at which the user sees somebody's face.</summary>
    public static IEnumerable<Vector2> FindFaces() => FacesOnScreen.Find().Select(static face => face.Center);

    /// <summary>The element lies on nobody's face. It may touch the hair.</summary>
    [Step("spares-faces")]
    public static void SparesFaces(string name)
    {
        var area = AppDriver.FindVisible(name).Rect.OnScreen();
        foreach (var face in FacesOnScreen.FindBare().Where(face => face.Overlaps(area)))
            throw new InvalidOperationException($"'{name}' from {area.Min} to {area.Max} covers the face from {face.Min} to {face.Max}.");
    }

    /// <summary>The element lies neither on the way of a gift that falls onto somebody, nor on the table before them.</summary>
    [Step("spares-falling-gifts")]
    public static Task SparesFallingGifts(Journey journey, string name) =>
        journey.UntilAsync(() =>
        {
            var area = AppDriver.FindVisible(name).Rect.OnScreen();
            return FindFaces().Any(face => face.X > area.X && face.X < area.Max.X)
                ? throw new InvalidOperationException($"Gifts fall behind '{name}'.")
                : true;
        });

    /// <summary>The shoes of the user's avatar are in the picture, and the element doesn't lie on them.</summary>
    [Step("spares-feet")]
    public static Task SparesFeet(Journey journey, string name) =>
        journey.UntilAsync(() =>
        {
            var camera = FacesOnScreen.CameraOf(Avatar.CharacterView.GetTransform(Bone.Head)!)!;
            var floor = camera.ToScreen(Avatar.Owner.Position);
            return camera.IsInPicture(floor) && !AppDriver.FindVisible(name).Rect.OnScreen().Contains(floor.AsVector2())
                ? true
                : throw new InvalidOperationException($"One doesn't see the feet, at {floor}.");
        });

    /// <summary>The user plays the emote of an item, such as 1070 for clapping.</summary>
    [Step("emote")]
    public static async Task Emote(float partsSetId)
    {
        var emotes = MainInstaller.View.Resolve<AvatarEmoteService>();
        var emote = await emotes.CreateAvatarEmoteContainerAsync(new SelectedAvatarEmote(0, (int)partsSetId, "any"), CancellationToken.None);
        App.Scene.Get<AvatarEmoteController>(inactiveToo: true)!
            .Execute(emote is { IsActiveEmote: true } ? emote : throw new FormatException($"Item {partsSetId} grants no emote."));
    }

    /// <summary>Plays a movement of the whole body by its number.</summary>
    [Step("base")]
    public static void Base(float number) => Avatar.Controller.Animation!.StartBaseAnimationAsync((int)number).Forget();
}
