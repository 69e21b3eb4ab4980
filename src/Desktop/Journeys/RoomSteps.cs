using Tesmira.Avatars;
using Tesmira.Worlds;

namespace Tesmira.Desktop;

/// <summary>Journey steps that decorate the room and check it. A piece is identified by its furniture id; of several, the newest is used.</summary>
internal static class RoomSteps
{
    private static RoomFurnitureMoveController Builder =>
        App.Scene.Get<RoomFurnitureMoveController>() ?? throw new InvalidOperationException("No room is open.");
    private static Camera Camera => App.Scene.Get<RoomWallDisableChecker>(inactiveToo: true)!.Owner.Require<Camera>();

    /// <summary>Waits until the room has loaded and contains this number of pieces.</summary>
    [Step("room")]
    public static Task Room(Journey journey, int pieces) =>
        WorldSteps.Expect(
            journey,
            $"{pieces}",
            static () =>
                Container.Of(Builder.Owner).Resolve<RoomService>().IsRoomInitialized.Value
                    ? $"{App.Scene.GetAll<RoomFurniture>().Count()}"
                    : "loading"
        );

    /// <summary>Waits until the servers have saved the user's room.</summary>
    [Step("room-saved")]
    public static Task Saved(Journey journey) =>
        WorldSteps.Expect(journey, "saved", static () => MainInstaller.View.Resolve<RoomSaves>().IsPending ? "on its way" : "saved");

    /// <summary>Waits until the room has exactly this wallpaper, carpet, windows, view and garden.</summary>
    [Step("room-dressed")]
    public static Task Dressed(Journey journey, string ids) =>
        WorldSteps.Expect(
            journey,
            ids,
            static () =>
                string.Join(
                    ' ',
                    App.Scene.GetAll<RoomFurnitureBase>(inactiveToo: true)
                        .Where(static furniture => furniture is not RoomFurniture)
                        .OrderBy(static furniture => furniture.PlacementType)
                        .Select(static furniture => furniture.FurnitureId)
                )
        );

    /// <summary>Waits until the piece is placed like this: "X Y Z DIRECTION MODE", and "on ID" when it stands on another.</summary>
    [Step("piece")]
    public static Task Piece(Journey journey, int id, string place) =>
        WorldSteps.Expect(
            journey,
            place,
            () =>
            {
                var piece = Find(id);
                var saved = RoomFurnitureShareData.Of(Find(id));
                return $"{saved.X} {saved.Y} {saved.Z} {saved.PlacePattern} {saved.Mode}"
                    + (piece.ParentFurniture != null ? $" on {piece.ParentFurniture.FurnitureId}" : "");
            }
        );

    /// <summary>Waits until the photo backdrop shows this image.</summary>
    [Step("backdrop")]
    public static Task Backdrop(Journey journey, string picture) =>
        WorldSteps.Expect(
            journey,
            picture,
            static () =>
                App.Scene.Get<RoomFurnitureAvatarBackgroundLoader>()!.Owner.GetAllBelow<Renderer>().First(static renderer => renderer.Name == "Cloth")
                    is { Enabled: true, Overrides: { } overrides }
                    ? Path.GetFileNameWithoutExtension(overrides.GetTexture("_MainTex")?.Name) ?? "none"
                    : "none"
        );

    /// <summary>The avatar of another user is seen, and larger than a thumb.</summary>
    [Step("guest-shown")]
    public static Task GuestShown(Journey journey) => AvatarSight.WaitAsync(journey, FindGuest);

    /// <summary>Nothing stands before another user's face, not even a post.</summary>
    [Step("guest-face-free")]
    public static Task GuestFaceFree(Journey journey) =>
        WorldSteps.Expect(
            journey,
            "",
            static () =>
            {
                const float halfFace = 0.07f;
                var face = FindGuest().CharacterView.GetTransform(Bone.Head)!.Position;
                var eye = App.Scene.MainCamera!.Owner;
                var side = halfFace * eye.Right;
                var before = new List<MeshRenderer>();
                App.Graphics.FindBetween(eye.Position, [face - side, face, face + side], 1, ClearView.ThingLayers, ClearView.MaxWidth, before);
                return string.Join(", ", before.Where(static part => !FadedThings.HasFaded(part)).Select(static part => part.Name));
            }
        );

    /// <summary>So many people are in the picture from hat to feet and elbow to elbow, all below this element at its top.</summary>
    [Step("people-below")]
    public static Task PeopleBelow(Journey journey, int count, string element) =>
        ExpectWhole(journey, count, () => AppDriver.FindVisible(element).Rect.OnScreen().Y);

    /// <summary>The same where a panel lies over all elements.</summary>
    [Step("people-whole")]
    public static Task PeopleWhole(Journey journey, int count) => ExpectWhole(journey, count, static () => App.Screen.Height);

    private static Task ExpectWhole(Journey journey, int count, Func<float> findTop) =>
        WorldSteps.Expect(
            journey,
            $"{count}",
            () =>
            {
                var window = new Rect(0, 0, App.Screen.Width, findTop());
                return $"{FacesOnScreen.FindBodies().Count(body => window.Contains(body.Min) && window.Contains(body.Max))}";
            }
        );

    /// <summary>Holds a finger on the piece until it is picked up.</summary>
    [Step("hold-piece")]
    public static async Task HoldPiece(Journey journey, int id)
    {
        await AppDriver.HoldAsync(await AimAsync(journey, id));
        await WorldSteps.Expect(
            journey,
            $"{id} Move",
            static () => $"{(Builder.SelectedFurniture != null ? Builder.SelectedFurniture.FurnitureId : 0)} {Builder.FurnitureHoldStatus}"
        );
    }

    /// <summary>Moves the held piece to a point of its surface, in metres.</summary>
    [Step("move-piece")]
    public static async Task MovePiece(float a, float b)
    {
        var piece = Builder.SelectedFurniture!;
        var grip = Builder.Grip;
        // A little further than the goal, since the grid truncates towards zero.
        var goal = new Vector2(a, b) + new Vector2(MathF.Sign(a), MathF.Sign(b)) * 0.05f;
        var point = Camera.ToScreen(
            RoomUtility.WithEffectivePosition(grip.Point, goal - RoomUtility.ConvertEffectivePosition(grip.Offset, Pattern), Pattern)
        );
        await AppDriver.MoveAsync(new(point.X, point.Y), 0);
        await App.Frame.Next(piece.Lifetime);
    }

    /// <summary>Turns the piece with a tap. Taps again if a slow frame has made the tap a hold, which doesn't turn it.</summary>
    [Step("turn-piece")]
    public static async Task TurnPiece(Journey journey, int id)
    {
        var previousDirection = (await journey.UntilAsync(() => Find(id))).CurrentRoomItemPoint.CurrentPlacementDirection;
        while (Find(id).CurrentRoomItemPoint.CurrentPlacementDirection == previousDirection)
        {
            await AppDriver.HoldAsync(await AimAsync(journey, id));
            if (App.Time.UnscaledDelta < 0.05f)
                await App.Frame.Delay(0.05f);
            await AppDriver.LetGoAsync();
            await App.Frame.Next();
        }
    }

    [Step("tap-piece")]
    public static async Task TapPiece(Journey journey, int id) => await AppDriver.TapAsync(await AimAsync(journey, id));

    private static PlaceLocationPattern Pattern => RoomUtility.GetPlaceLocationPatternByBuildMode(Builder.CurrentRoomCameraMode);

    private static AvatarModerator FindGuest() =>
        App.Scene.GetAll<AvatarModerator>()
            .FirstOrDefault(static avatar =>
                avatar.Owner.GetAbove<WorldPlayer>() is { IsMyAvatar: false } && avatar.CharacterView is not null && !avatar.IsLoading.CurrentValue
            )
        ?? throw new InvalidOperationException("No other user's avatar has loaded.");

    private static RoomFurniture Find(int id) =>
        App.Scene.GetAll<RoomFurniture>().Where(piece => piece.FurnitureId == id).MaxBy(static piece => piece.InstanceId)
        ?? throw new InvalidOperationException($"No piece {id} stands in the room.");

    /// <summary>The piece's middle on the screen, once it and the camera are at rest.</summary>
    private static async Task<Vector2> AimAsync(Journey journey, int id)
    {
        var last = Vector3.Zero;
        var since = 0.0;
        return await journey.UntilAsync(() =>
        {
            var point = Camera.ToScreen(Find(id).Model.Require<Collider>().Bounds.Center);
            if (Vector3.Distance(point, last) > 0.01f)
            {
                last = point;
                since = App.Time.Now;
            }
            return App.Time.Now - since > 0.4
                ? new Vector2(point.X, point.Y)
                : throw new InvalidOperationException($"The piece {id} does not come to rest.");
        });
    }
}
