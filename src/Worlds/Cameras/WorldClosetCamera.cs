using static Tesmira.Avatars.PartsSetCategory;

namespace Tesmira.Worlds;

/// <summary>
/// While the user changes clothes on air, the camera shows their avatar above the closet's sheet, alone. While they draw from a gacha, it shows them
/// with the friend beside them. Then it returns to the previous view. Other sheets only move the picture, so that the faces of the user and of those
/// on air stay free.
/// </summary>
public sealed class WorldClosetCamera(
    WorldCameraManager cameras,
    WorldAvatarManager avatars,
    ClosetStatus closetStatus,
    LiveClosetStatus liveClosetStatus,
    RoomService roomService
)
{
    private const float Pitch = 5;

    /// <summary>Looks over obstacles, such as a fence in front of a bench.</summary>
    private const float SteepPitch = 20;

    /// <summary>Distance and height for the whole body: its feet stand just above the sheet.</summary>
    private static readonly (float Radius, Vector3 LookAt) Body = (3.4f, new(0, 0.25f, 0));

    /// <summary>The same in a wide window, where the sheet stands beside the avatar.</summary>
    private static readonly (float Radius, Vector3 LookAt) BodyBesideSheet = (2, new(0, 0.78f, 0));

    /// <summary>The same for the head. The height is measured downwards from the head's bone.</summary>
    private static readonly (float Radius, float BelowHead) Face = (1.4f, 0.2f);

    /// <summary>The same above the gacha's panel, which is higher than the closet's sheet.</summary>
    private static readonly (float Radius, float BelowHead) Bust = (2, 0.42f);

    /// <summary>The same for the user and a friend beside them.</summary>
    private static readonly (float Radius, float BelowHead) BustsOfTwo = (2.6f, 0.55f);

    /// <summary>How much farther away the camera stands for each metre by which one head is above the other.</summary>
    private const float RadiusPerRise = 2.3f;

    /// <summary>In degrees, how far the view may turn to where nothing is in the way; the smallest first.</summary>
    private static readonly float[] Turns = [0, 25, -25, 50, -50, 75, -75, 110, -110, 145, -145, 180];

    /// <summary>A seated avatar does not turn with the view.</summary>
    private const int TurnsWhenSeated = 5;

    /// <summary>Above the ground: the top of a shoe, hips and chest. A rail between them hides no shoe.</summary>
    private static readonly float[] ClothesHeights = [0.12f, 0.75f, 1.05f];

    private const float BodyRadius = 0.3f;

    /// <summary>Whoever is nearer to the camera than the user, but not by more than this, is beside them.</summary>
    private const float BesideUser = 0.3f;

    /// <summary>The two of them fill a narrow picture above the gacha's panel.</summary>
    private const float NeighbourDistance = 0.9f;
    private const int MaxThings = 4;

    /// <summary>Seconds after which the avatar has come two thirds of the way to the middle of the free part.</summary>
    private const float ShiftTimeConstant = 0.09f;
    private const float ShiftTolerance = 0.001f;

    /// <summary>How far the picture may move up, in halves of the screen.</summary>
    private const float MaxRise = 0.5f;

    /// <summary>How far it may move to the left for a guest of the live. The user stays in it, too.</summary>
    private const float MaxAside = 0.5f;

    /// <summary>
    /// Where the middle of the picture is above the gacha's panel, on the way from the user's face up to that of a friend who stands beside their seat. The
    /// live's title needs some of the room above.
    /// </summary>
    private const float MiddleOfFaces = 0.75f;

    /// <summary>How far above the user's face the middle of the picture is.</summary>
    private float _rise;

    private enum View
    {
        Usual,
        Body,
        Face,
        Bust,
    }

    /// <summary>Whether the closet's sheet is beside the avatar.</summary>
    private static bool IsWide => LiveLayout.HasRoomBesideProfile(new(App.Screen.Width, App.Screen.Height));

    /// <summary>Whoever decorates, or walks through a showroom, looks at the room.</summary>
    private bool ShowsRoom => roomService.IsBuildMode.Value || roomService.IsShowroomMode;

    /// <summary>Next to the clothes that one changes, those of friends would distract. Above a gacha, only whoever stands before the user is in the way.</summary>
    public bool Hides(WorldPlayer player) =>
        avatars.FindMyAvatar() is { } mine
        && player != mine.WorldPlayer
        && (
            liveClosetStatus.IsOpen.Value
            || (liveClosetStatus.IsGachaOpen.Value && IsBefore(player.Owner.Position - mine.Root.Position, -cameras.Camera.Owner.Forward))
        );

    public void Follow(SimpleWorldAvatarContext avatar)
    {
        var framing = new SerialDisposable();
        framing.AddTo(avatar.Root);
        liveClosetStatus
            .IsOpen.CombineLatest(
                liveClosetStatus.IsGachaOpen,
                liveClosetStatus.IsFurnitureGachaOpen,
                closetStatus.DisplayedCategory,
                (isClosetOpen, isGachaOpen, isFurnitureGachaOpen, category) =>
                    ViewOf(isClosetOpen, isGachaOpen || (isFurnitureGachaOpen && !ShowsRoom), category)
            )
            // The sheet moves below the avatar, or beside them.
            .CombineLatest(App.Frame.Watch(static () => IsWide), static (view, isWide) => (View: view, IsWide: isWide))
            .DistinctUntilChanged()
            .Select(static change => change.View)
            .Subscribe(view =>
            {
                framing.Disposable = null;
                _rise = 0;
                framing.Disposable = view == View.Usual ? null : Disposable.Combine(HideButtons(), Frame(avatar, view));
            })
            .AddTo(avatar.Root);
        cameras.OnAfterCameraUpdated.Subscribe(_ => ShiftLens(avatar)).AddTo(avatar.Root);
    }

    /// <summary>Moves the picture to where a sheet leaves the avatar free: sideways in a wide window, and in a narrow one up until the face shows.</summary>
    private void ShiftLens(SimpleWorldAvatarContext avatar)
    {
        var shift = cameras.Camera.LensShift;
        var goal = Vector2.Zero;
        if (StageArea.BesidePanel is { } rest && roomService.IsBuildMode.Value)
            // The whole room with its walls, from the window's left edge on: there is no chat while somebody decorates.
            goal.X = rest.Max.X / App.Screen.Width - 1;
        else if (StageArea.BesidePanel is { } area)
        {
            var screen = new Vector2(App.Screen.Width, App.Screen.Height);
            goal.X = 2 * area.Center.X / screen.X - 1;
            // In first person the face is at the camera, or behind it.
            if (
                avatar.AvatarModerator.CharacterView?.GetTransform(Bone.Head) is { } head
                && cameras.Camera.ToScreen(head.Position + _rise * Vector3.UnitY) is { Z: > WorldCameraManager.MinFpsRadius } face
            )
            {
                goal.Y = Math.Clamp(2 * (area.Center.Y - face.Y) / screen.Y + shift.Y, 0, MaxRise);
                if (!liveClosetStatus.CoversLive && IsAbovePanel(face.Y, goal.Y))
                    goal.X = 0;
            }
            if (!liveClosetStatus.CoversLive)
                goal.X = AsideOnAir(avatar, 2 * area.Min.X / screen.X - 1, 2 * area.Max.X / screen.X - 1, goal);
        }
        var next = Vector2.Lerp(shift, goal, 1 - MathF.Exp(-App.Time.Delta / ShiftTimeConstant));
        cameras.Camera.LensShift = Vector2.Distance(next, goal) < ShiftTolerance ? goal : next;
    }

    /// <summary>
    /// Where the picture goes so that the panel at the right hides nobody who is on air. The owner is seen from head to feet, however far they stand from
    /// the user: whoever gives them something wants to see them rather than oneself. Only for a guest whom the panel would hide, they stand behind the chat.
    /// But not from a carousel: they pass by, and the picture would slide to and fro.
    /// </summary>
    /// <param name="start">Where the free part begins, from -1 to 1.</param>
    /// <param name="end">Where it ends.</param>
    /// <param name="goal">Where the picture would go for the user alone.</param>
    private float AsideOnAir(SimpleWorldAvatarContext avatar, float start, float end, Vector2 goal)
    {
        var camera = cameras.Camera;
        var halfBody = FacesOnScreen.HalfBody * camera.Owner.Right;
        var mostForGuests = float.PositiveInfinity;
        var mostForOwner = float.PositiveInfinity;
        var ownersLeft = float.PositiveInfinity;
        foreach (var other in avatars.EnumerateAvatars())
        {
            var role = other.Member.Role;
            if (
                role == WorldMatchMemberRole.Visitor
                || CarrierOf(other.WorldPlayer) != CarrierOf(avatar.WorldPlayer)
                || other.AvatarModerator.CharacterView?.GetTransform(Bone.Head) is not { } head
            )
                continue;
            var side = camera.ToScreen(head.Position + halfBody);
            var right = 2 * side.X / App.Screen.Width - 1 - camera.LensShift.X;
            if (side.Z <= 0 || MathF.Abs(right) > 1)
                continue;
            if (role == WorldMatchMemberRole.Owner)
            {
                ownersLeft = 2 * camera.ToScreen(head.Position - halfBody).X / App.Screen.Width - 1 - camera.LensShift.X;
                mostForOwner = end - right;
            }
            else if (!IsAbovePanel(side.Y, goal.Y) && right + goal.X - end <= MaxAside)
                mostForGuests = Math.Min(mostForGuests, end - right);
        }
        var aside = Math.Max(goal.X, Math.Min(0, start - ownersLeft));
        return Math.Min(Math.Min(aside, Math.Max(mostForGuests, Math.Min(0, -1 - ownersLeft))), mostForOwner);
    }

    /// <summary>Whether a friend stands between the user and the camera, rather than beside the user.</summary>
    /// <param name="way">From the user to the friend.</param>
    /// <param name="outward">The direction from the user to the camera.</param>
    private static bool IsBefore(Vector3 way, Vector3 outward) => Vector3.Dot(way, outward) > BesideUser;

    /// <summary>Whether a face is free above the panel of a narrow window, wherever it is: then the picture needn't move aside for it.</summary>
    /// <param name="y">Of the face in the picture as it is now.</param>
    /// <param name="rise">How far the picture will have moved up.</param>
    private bool IsAbovePanel(float y, float rise) =>
        StageArea.SidePanelLeft == App.Screen.Width && y + (rise - cameras.Camera.LensShift.Y) * App.Screen.Height / 2 > StageArea.Panel.Max.Y;

    /// <summary>What moves by itself with this player on it, or null.</summary>
    private static WorldMovementSync? CarrierOf(WorldPlayer player) =>
        player.RidableItem != null ? player.RidableItem.Owner.GetAbove<WorldMovementSync>() : null;

    private static View ViewOf(bool isClosetOpen, bool isGachaOpen, PartsSetCategory category) =>
        isClosetOpen ? (IsOfFace(category) ? View.Face : View.Body)
        : isGachaOpen ? View.Bust
        : View.Usual;

    private static bool IsOfFace(PartsSetCategory category) =>
        category is >= Hair and <= DecalMole or AccessoryHat or AccessoryEars or AccessoryGlasses;

    /// <summary>The world's buttons would stand beside the avatar, and be pressed by whoever wants to turn it.</summary>
    private static IDisposable HideButtons()
    {
        var buttons = App
            .Scene.GetAll<WorldActionButton>(inactiveToo: true)
            .Select(static action => action.Button)
            .Concat(App.Scene.GetAll<WorldFloatingButtonBase>(inactiveToo: true).Select(static floating => floating.Owner.Require<Button>()));
        // Not by their objects: those turn active whenever the user can do what a button offers.
        var groups = buttons.Select(static button => button.Owner.GetOrAdd<CanvasGroup>()).ToList();
        Show(false);
        return Disposable.Create(() => Show(true));

        void Show(bool isShown)
        {
            foreach (var group in groups)
            {
                group.Alpha = isShown ? 1 : 0;
                group.TakesTouches = isShown;
            }
        }
    }

    private IDisposable Frame(SimpleWorldAvatarContext avatar, View view)
    {
        var (radius, lookAt) = IsWide ? BodyBesideSheet : Body;
        // However tall the window is, they are as large above the sheet.
        if (cameras.Camera.Owner.Get<CameraBrain>() is { } brain)
            radius /= brain.Tallness;
        var pitch = view == View.Body && avatar.WorldPlayer.RidableItem != null ? SteepPitch : Pitch;
        var angle = new Vector2(pitch, (avatar.Root.Angles.Y + 180) % 360);
        if (view != View.Body && avatar.AvatarModerator.CharacterView.GetTransform(Bone.Head) is { } head)
        {
            var wayToNeighbour = view == View.Bust ? WayToNeighbour(avatar, WorldCameraManager.OutwardAt(cameras.Limit(angle))) : Vector3.Zero;
            (radius, var belowHead) =
                view == View.Face ? Face
                : wayToNeighbour == Vector3.Zero ? Bust
                : BustsOfTwo;
            // Uses the head's actual position, because a seated avatar's head isn't above its feet.
            lookAt = head.Position - avatar.Root.Position - Vector3.UnitY * belowHead + wayToNeighbour with { Y = 0 } / 2;
            // One of the two may sit. Beside the panel there is room below the higher head; above it, both must be seen below the live's title.
            if (IsWide)
                lookAt.Y += Math.Max(wayToNeighbour.Y, 0);
            else
            {
                _rise = MiddleOfFaces * Math.Max(wayToNeighbour.Y, 0);
                lookAt.Y += Math.Min(wayToNeighbour.Y, 0) + _rise;
                radius += RadiusPerRise * MathF.Abs(wayToNeighbour.Y);
            }
        }
        var frame = cameras.Frame(radius, lookAt, angle);
        var isSeated = avatar.WorldPlayer.RidableItem != null;
        var front = cameras.Parameter.Angle;
        var sides = Turns.Take(isSeated ? TurnsWhenSeated : Turns.Length).Select(turn => cameras.Limit(front + new Vector2(0, turn)));
        var middle = avatar.Root.Position + lookAt;
        var clothes = ClothesHeights.Select(height => avatar.Root.Position + height * Vector3.UnitY).ToArray();
        var (hidden, best) = sides
            .Select(side => (Hidden: HiddenBy(middle, radius, side) + (view == View.Body ? CoveredBy(middle, clothes, radius, side) : 0), Side: side))
            .MinBy(static one => one.Hidden);
        cameras.SetAngle(view == View.Body && hidden >= 1 ? cameras.Limit(best with { X = SteepPitch }) : best);
        if (isSeated)
            return frame;
        // The avatar turns with the camera, which can't go behind the walls of a room, and back to the user's own view. Viewers go on seeing the face.
        var facing = avatar.Root.Rotation;
        avatar.WorldPlayer.SharedRotation = facing;
        avatar.Root.Angles = avatar.Root.Angles with { Y = cameras.Parameter.Angle.Y - 180 };
        return Disposable.Combine(
            frame,
            Disposable.Create(() =>
            {
                avatar.Root.Rotation = facing;
                avatar.WorldPlayer.SharedRotation = null;
            })
        );
    }

    /// <summary>
    /// To the nearest friend who sits or stands beside the user, and is to be seen with them; zero without one. Along the floor from body to body, and up
    /// from face to face.
    /// </summary>
    private Vector3 WayToNeighbour(SimpleWorldAvatarContext avatar, Vector3 outward) =>
        avatars
            .EnumerateAvatars()
            .Where(other => other != avatar)
            .Select(other => (Way: (other.Root.Position - avatar.Root.Position) with { Y = 0 }, Face: RoomSight.FaceOf(other)))
            .Where(one => one.Way.Length() < NeighbourDistance && !IsBefore(one.Way, outward))
            .OrderBy(static one => one.Way.Length())
            .Select(one => one.Way with { Y = one.Face.Y - RoomSight.FaceOf(avatar).Y })
            .FirstOrDefault();

    /// <summary>How many things stand in the view from this side. A border of the world with its fence counts less than the same with a board in front of it.</summary>
    private static int HiddenBy(Vector3 seen, float radius, Vector2 side)
    {
        var outward = WorldCameraManager.OutwardAt(side);
        var things = new RayHit[MaxThings];
        return App.Physics.CastAll(new Ray(seen + outward * radius, -outward), things, radius - BodyRadius, ClearView.ThingLayers);
    }

    /// <summary>How many things one sees instead of the clothes. Taps and casts go through a hedge, so this looks at what is drawn.</summary>
    private static int CoveredBy(Vector3 middle, Vector3[] clothes, float radius, Vector2 side)
    {
        var covering = new List<MeshRenderer>();
        var eye = middle + radius * WorldCameraManager.OutwardAt(side);
        App.Graphics.FindBetween(eye, clothes, minHidden: 1, ClearView.ThingLayers, float.PositiveInfinity, covering);
        return covering.Count;
    }
}
