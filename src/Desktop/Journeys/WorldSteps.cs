using Tesmira.Avatars;
using Tesmira.Worlds;

namespace Tesmira.Desktop;

/// <summary>Journey steps that walk through a world and check it. Members go by their ids, in the order of joining: the owner is 1.</summary>
internal static class WorldSteps
{
    private const float NearEnough = 0.25f;
    private const float TimeoutSeconds = 90;

    private static WorldPlayer MyPlayer =>
        App.Scene.GetAll<WorldPlayer>().FirstOrDefault(static player => player.IsMyAvatar)
        ?? throw new InvalidOperationException("The user has no avatar in a world.");

    /// <summary>Exactly these members are there and loaded, such as "Owner CollabUser Visitor".</summary>
    [Step("members")]
    public static Task Members(Journey journey, string roles) =>
        Expect(
            journey,
            roles,
            static () =>
                string.Join(
                    ' ',
                    App.Scene.GetAll<WorldPlayer>()
                        .OrderBy(static player => player.Member!.MemberId)
                        .Select(static player => player.Member!.Role + (IsLoaded(player.Owner.GetBelow<AvatarModerator>()) ? "" : "…"))
                )
        );

    /// <summary>This many loaded avatars are visible that belong to no player.</summary>
    [Step("extras")]
    public static Task Extras(Journey journey, int count) =>
        Expect(
            journey,
            $"{count}",
            static () =>
                $"{App.Scene.GetAll<AvatarModerator>().Count(static avatar => avatar.AvatarType == AvatarType.Other && avatar.Owner.GetAbove<WorldPlayer>() is null && IsLoaded(avatar))}"
        );

    /// <summary>How large the crowd of that sample world is, once the user opens it.</summary>
    [Step("crowd")]
    public static void Crowd(int count) => MainInstaller.View.Resolve<DebugTolvaneConfig>().ExtraAvatarCount.Value = count;

    /// <summary>The user can lead their avatar, which nothing does for them, as while it passes a gate.</summary>
    [Step("can-walk")]
    public static Task<Joystick> CanWalk(Journey journey) =>
        journey.UntilAsync(static () => App.Scene.GetAll<Joystick>().First(static stick => stick.ReadsArrows));

    /// <summary>
    /// Steers straight to the point until the avatar has arrived or something has taken over: with a finger on the stick, or with the keys where a wide
    /// window hides it.
    /// </summary>
    [Step("walk-to")]
    public static async Task WalkTo(Journey journey, float x, float z)
    {
        var joystick = await CanWalk(journey);
        var usesKeys = App.Scene.GetAll<WorldControls>().Any(controls => controls.MoveJoystick == joystick && controls.IsSteeredByKeys);
        var stick = joystick.Owner.Rect;
        var middle = stick.ToScreen(stick.Area.Center);
        var reach = stick.ToScreen(stick.Area.Center + new Vector2(stick.Area.Width / 2, 0)).X - middle.X;
        var player = MyPlayer;
        var deadline = new Deadline(TimeoutSeconds);
        if (!usesKeys)
            await AppDriver.HoldAsync(middle);
        try
        {
            while (
                OffsetTo(player.Owner, x, z) is var offset && offset.Length() > NearEnough && !player.IsLockInput.Value && player.RidableItem == null
            )
            {
                if (deadline.HasPassed)
                    throw new InvalidOperationException($"The avatar is stuck at {player.Owner.Position}.");
                var seen = Vector3.Transform(Vector3.Normalize(offset), Rotations.FromAngles(0, -App.Scene.MainCamera!.Owner.Angles.Y, 0));
                var way = new Vector2(seen.X, seen.Z);
                // One step of a run may be longer than what is left, where frames are slow.
                var isNear = offset.Length() <= 0.8f;
                if (usesKeys)
                    await AppDriver.SteerAsync(way, holdsShift: isNear);
                else
                    await AppDriver.MoveAsync(middle + way * reach * (isNear ? 0.6f : 1), 0);
            }
        }
        finally
        {
            if (usesKeys)
                await AppDriver.SteerAsync(Vector2.Zero);
            else
                await AppDriver.LetGoAsync();
        }
    }

    /// <summary>A tap on the hips of a member, or on what they sit on.</summary>
    [Step("tap-member")]
    public static Task TapMember(Journey journey, int memberId)
    {
        var point = App.Scene.MainCamera!.ToScreen(PlayerOf(memberId).Owner.Position + Vector3.UnitY * 0.45f);
        return AppDriver.TapAsync(new Vector2(point.X, point.Y));
    }

    [Step("tap-face")]
    public static async Task TapFace(Journey journey, int memberId)
    {
        await ViewRestsAsync();
        await AppDriver.TapAsync(FaceOnScreen(memberId));
    }

    /// <summary>Turns the wheel with the pointer on a member's face, towards it for positive notches.</summary>
    [Step("wheel")]
    public static Task Wheel(Journey journey, int memberId, int notches) => AppDriver.WheelAsync(FaceOnScreen(memberId), notches);

    /// <summary>A member's head is in the middle of the picture, and what one sees of them is larger than a thumb.</summary>
    [Step("looks-at")]
    public static Task LooksAt(Journey journey, int memberId) =>
        AvatarSight.WaitAsync(
            journey,
            () =>
            {
                var camera = App.Scene.MainCamera!;
                var head = camera.ToScreen(HeadOf(memberId).Position) / new Vector3(camera.PixelSize, 1);
                return head is { X: > 0.3f and < 0.7f, Y: > 0.3f and < 0.9f, Z: > 0 }
                    ? PlayerOf(memberId).Owner.GetBelow<AvatarModerator>()!
                    : throw new InvalidOperationException($"The head is at {head}.");
            }
        );

    /// <summary>A tap on the middle of a thing in the world, or on what hides it.</summary>
    [Step("tap-thing")]
    public static Task TapThing(Journey journey, string name)
    {
        var point = App.Scene.MainCamera!.ToScreen(Named(name).First().Position);
        return AppDriver.TapAsync(point.AsVector2());
    }

    /// <summary>A tap where a rider of the seat would sit, as on the pillow of a bed.</summary>
    [Step("tap-seat")]
    public static async Task TapSeat(Journey journey, string thing, string name)
    {
        await ViewRestsAsync();
        var seat = Named(thing).First().Find(name)!.Require<WorldRidableItem>().TargetPoint;
        var point = App.Scene.MainCamera!.ToScreen(seat.Position + new Vector3(0, 0.5f, 0) - 0.36f * seat.Forward);
        await AppDriver.TapAsync(point.AsVector2());
    }

    /// <summary>A view that glides on would be elsewhere when the tap comes. One that never rests, as on a swing, is taken as it is.</summary>
    private static async Task ViewRestsAsync()
    {
        var deadline = new Deadline(3);
        var seen = Vector3.Zero;
        var since = App.Time.Now;
        while (App.Time.Now - since < 0.4 && !deadline.HasPassed)
        {
            await App.Frame.Next(CancellationToken.None);
            var eye = App.Scene.MainCamera!.Owner.Position;
            if (Vector3.Distance(eye, seen) <= 0.01f)
                continue;
            seen = eye;
            since = App.Time.Now;
        }
    }

    private static Vector2 FaceOnScreen(int memberId) => App.Scene.MainCamera!.ToScreen(HeadOf(memberId).Position + 0.1f * Vector3.UnitY).AsVector2();

    [Step("member-at")]
    public static Task MemberAt(Journey journey, int memberId, float x, float y, float z) =>
        IsAt(journey, () => PlayerOf(memberId).Owner, new(x, y, z), 0.6f, 0.12f);

    /// <summary>The member rests for a second, also where the floor carries them.</summary>
    [Step("stands")]
    public static Task Stands(Journey journey, int memberId)
    {
        var body = PlayerOf(memberId).Rigidbody;
        var since = App.Time.Now;
        return Expect(
            journey,
            "True",
            () =>
            {
                if ((body.Velocity with { Y = 0 }).Length() > 0.03f)
                    since = App.Time.Now;
                return $"{App.Time.Now - since > 1}";
            }
        );
    }

    /// <summary>Until the user has stood for a second, they see themselves at every moment.</summary>
    [Step("walks-in-sight")]
    public static async Task WalksInSight()
    {
        var player = MyPlayer;
        var avatar = player.Owner.GetBelow<AvatarModerator>(inactiveToo: true)!;
        var since = App.Time.Now;
        while (App.Time.Now - since < 1)
        {
            if (!avatar.Loader.IsVisible)
                throw new InvalidOperationException($"The user has vanished at {player.Owner.Position}.");
            if (player.IsWalking || player.RidableItem != null)
                since = App.Time.Now;
            await App.Frame.Next();
        }
    }

    /// <summary>Nothing moves the member at any moment within this time.</summary>
    [Step("stays-put")]
    public static async Task StaysPut(int memberId, float seconds)
    {
        var player = PlayerOf(memberId).Owner;
        var place = player.Position;
        var end = App.Time.Now + seconds;
        while (App.Time.Now < end)
        {
            if (Vector3.Distance(player.Position, place) > 0.1f)
                throw new InvalidOperationException($"The member was at {place}, and is at {player.Position}.");
            await App.Frame.Next();
        }
    }

    /// <summary>The head of a member who sits doesn't rise at any moment within this time.</summary>
    [Step("stays-seated")]
    public static async Task StaysSeated(int memberId, float seconds)
    {
        const float maxRise = 0.08f;
        var height = HeadOf(memberId).Position.Y;
        var end = App.Time.Now + seconds;
        while (App.Time.Now < end)
        {
            if (HeadOf(memberId).Position.Y - height is > maxRise and var rise)
                throw new InvalidOperationException($"The head has risen by {rise} m.");
            await App.Frame.Next();
        }
    }

    /// <summary>The room showed its arrival effect where the member stands.</summary>
    [Step("greeted")]
    public static Task Greeted(Journey journey, int memberId)
    {
        var effects = App.Scene.Get<RoomEffectController>()!.Owner;
        return Expect(journey, "True", () => $"{effects.FindAll("PlayerAppearEffect").Any(IsThere)}");

        bool IsThere(SceneObject stars) => OffsetTo(PlayerOf(memberId).Owner, stars.Position.X, stars.Position.Z).Length() < 0.6f;
    }

    /// <summary>The camera is within this many metres of a member.</summary>
    [Step("camera-near")]
    public static Task CameraNear(Journey journey, int memberId, float metres) =>
        Expect(journey, "True", () => $"{Vector3.Distance(App.Scene.MainCamera!.Owner.Position, PlayerOf(memberId).Owner.Position) < metres}");

    /// <summary>At any moment within this time, the camera is where it was, as seen from the user, also where a floor that turns carries them.</summary>
    [Step("view-stays")]
    public static async Task ViewStays(float seconds)
    {
        const float maxMove = 0.15f;
        var place = PlaceOfCamera();
        var end = App.Time.Now + seconds;
        while (App.Time.Now < end)
        {
            if (Vector3.Distance(PlaceOfCamera(), place) > maxMove)
                throw new InvalidOperationException($"The camera was at {place}, and is at {PlaceOfCamera()}.");
            await App.Frame.Next();
        }

        static Vector3 PlaceOfCamera() =>
            Vector3.Transform(App.Scene.MainCamera!.Owner.Position - MyPlayer.Owner.Position, Quaternion.Inverse(MyPlayer.Owner.Rotation));
    }

    /// <summary>The member sits on the item of that name; "nothing" for one who stands.</summary>
    [Step("rides")]
    public static Task Rides(Journey journey, int memberId, string item) =>
        Expect(
            journey,
            item,
            () =>
                PlayerOf(memberId) is var player && player.RidableItem == null ? "nothing"
                : player.GetFeature<WorldAvatarRidableController>()!.CurrentRidableMotionState.CurrentValue == WorldRidableMotionState.Loop
                    ? player.RidableItem.Name
                : "getting on or off"
        );

    /// <summary>The member's name is shown right above their head, also while they sit or lie.</summary>
    [Step("name-above-head")]
    public static Task NameAboveHead(Journey journey, int memberId) =>
        Expect(
            journey,
            "True",
            () =>
            {
                var plate = PlayerOf(memberId).Owner.GetBelow<WorldNameplate>()!;
                var head = HeadOf(memberId).Position;
                var top = PlayerOf(memberId).Owner.GetBelow<AvatarModerator>()!.CharacterView.GetTopOfHeadwear()!.Value;
                return $"{plate.IsShown && Vector3.Distance(plate.Place, head with { Y = top }) < 0.1f}";
            }
        );

    /// <summary>Whoever sits turns the view all the way round, and always sees themselves and their seat.</summary>
    [Step("look-round-seat")]
    public static async Task LookRoundSeat(Journey journey)
    {
        const float secondsToSettle = 1.5f;
        for (var yaw = 0; yaw < 360; yaw += 45)
        {
            await WorldMediaSteps.Face(journey, yaw);
            await App.Frame.Delay(secondsToSettle);
            await AvatarSight.WaitAsync(journey, static () => MyPlayer.Owner.GetBelow<AvatarModerator>()!);
            if (MyPlayer.RidableItem!.Owner.Parent!.GetAllBelow<Renderer>().Any(FadedThings.HasFaded))
                throw new InvalidOperationException($"At {yaw} degrees, the seat has faded.");
        }
    }

    /// <summary>This many active objects have a name that begins with the given one.</summary>
    [Step("objects")]
    public static Task Objects(Journey journey, string name, int count) => Expect(journey, $"{count}", () => $"{Named(name).Count()}");

    /// <summary>No two members stand in the same place.</summary>
    [Step("apart")]
    public static Task Apart(Journey journey) =>
        Expect(
            journey,
            "True",
            static () =>
            {
                var places = App.Scene.GetAll<WorldPlayer>().Select(static player => player.Owner.Position).ToArray();
                return $"{places.Index().All(one => places.Skip(one.Index + 1).All(other => Vector3.Distance(one.Item, other) > 0.35f))}";
            }
        );

    /// <summary>The object has got at least a metre away from that point of the ground.</summary>
    [Step("moved-from")]
    public static Task MovedFrom(Journey journey, string name, float x, float z) =>
        Expect(journey, "True", () => $"{OffsetTo(Named(name).First(), x, z).Length() > 1}");

    /// <summary>A text in the world contains these words.</summary>
    [Step("sign")]
    public static Task Sign(Journey journey, string words) =>
        Expect(
            journey,
            "True",
            () => $"{App.Scene.GetAll<TextGraphic>().Any(text => text.Text == words && text.Owner.GetAbove<Canvas>()?.Place == CanvasPlace.World)}"
        );

    /// <summary>Waits until the theme lasts for over 40 more seconds. Themes change by the wall clock, and a change takes off what is worn.</summary>
    [Step("theme-lasts")]
    public static Task ThemeLasts(Journey journey) =>
        Expect(journey, "True", static () => $"{string.CompareOrdinal(Named("TimerText").First().Require<TextGraphic>().Text, "00:40") > 0}");

    private static bool IsLoaded(AvatarModerator? avatar) => avatar != null && avatar.CharacterView is not null && !avatar.IsLoading.CurrentValue;

    private static WorldPlayer PlayerOf(int memberId) => App.Scene.GetAll<WorldPlayer>().First(player => player.Member!.MemberId == memberId);

    private static SceneObject HeadOf(int memberId) => PlayerOf(memberId).Owner.GetBelow<AvatarModerator>()!.CharacterView!.GetTransform(Bone.Head)!;

    private static IEnumerable<SceneObject> Named(string name) =>
        App
            .Scene.Roots.SelectMany(static root => root.SelfAndBelow())
            .Where(found => found.ActiveInScene && found.Name.StartsWith(name, StringComparison.Ordinal));

    private static Vector3 OffsetTo(SceneObject from, float x, float z) => new(x - from.Position.X, 0, z - from.Position.Z);

    private static Task IsAt(Journey journey, Func<SceneObject> find, Vector3 point, float radius, float height) =>
        Expect(
            journey,
            "there",
            () =>
                find() is var found && OffsetTo(found, point.X, point.Z).Length() < radius && MathF.Abs(found.Position.Y - point.Y) < height
                    ? "there"
                    : $"{found.Position}"
        );

    public static Task Expect(Journey journey, string expected, Func<string> look) =>
        journey.UntilAsync(
            () => look() is var seen && seen == expected ? true : throw new InvalidOperationException($"Seen: {seen}."),
            TimeoutSeconds
        );
}
