using System.Runtime.InteropServices;

namespace Tesmira.Worlds;

/// <summary>
/// Opens soft holes in things while they hide the face or the trunk of the player whom the camera shows or of a friend nearby, or cover much of the
/// picture before the player. There is one before each body behind the thing, and moves along with it. What is so near to the camera that it would look
/// into it fades as a whole. What a player sits or stands on, or holds, stays, unless it hides their whole face, as the end of a bed does, or a friend
/// rides it into the camera: then both fade.
/// </summary>
public sealed class ClearView
{
    /// <summary>Things. Avatars with what they wear, and gifts, are on other layers.</summary>
    public const uint ThingLayers = 1u << LayerValue.MultiGameLayer | 1u << LayerValue.WorldStageLayer;

    /// <summary>Wider meshes are no things, but the ground with what grows together with it, or the shell of a room.</summary>
    public const float MaxWidth = 6;

    private const string FadingKeyword = "_DITHER_ON";

    /// <summary>The shader leaves out so many of each 16 pixels: all, since the last few would look like dust.</summary>
    private const float FadedLevel = 16;
    private const float SecondsToFade = 0.2f;
    private const float SecondsBetweenLooks = 0.1f;

    /// <summary>A thing stays faded for so long after it was last in the way, or a row of posts would flicker when somebody walks behind it.</summary>
    private const float SecondsToStay = 1;

    /// <summary>This and the next: the hole is as wide as a body with its arms and some ground beside it, and higher by this factor.</summary>
    private const float HoleRadius = 0.8f;
    private const float HoleHeight = 1.6f;
    private const float BodyMiddle = 0.8f;

    /// <summary>What moves by itself, as a carousel does, has mostly passed by before it has hidden somebody for so long.</summary>
    private const float SecondsToPass = 2;

    /// <summary>What is nearer than this to the camera fades wherever it is in the picture.</summary>
    private const float TouchDistance = 1;

    /// <summary>Much of the picture: so many of the directions around its middle.</summary>
    private const int MinCovered = 6;

    /// <summary>What stands beside a player may be large. So only this part of the way to them counts.</summary>
    private const float BeforePlayer = 0.6f;

    /// <summary>What is this near to a player does not hide them.</summary>
    private const float Reach = 0.2f;

    /// <summary>Nor does the back of their own seat.</summary>
    private const float ReachOfSeat = 0.5f;

    /// <summary>Of the points of a face. A rope hides one of them at most, and stays.</summary>
    private const int MinHidden = 2;
    private const float FaceHeight = 1.25f;
    private const float SeatedFaceHeight = 0.95f;

    /// <summary>From the camera: across a room. What hides a friend further away is part of the world.</summary>
    private const float FriendDistance = 8;

    /// <summary>From a rider's feet back to the middle of the seat.</summary>
    private const float SeatDepth = 0.3f;

    private static readonly NameHash DitherLevel = "_DitherLevel";

    /// <summary>1 where the whole thing fades, and 0 where only the holes do.</summary>
    private static readonly NameHash Whole = "_Whole";

    /// <summary>Each is the middle of the body that one sees through it, and 1 / its radius. The shader has so many.</summary>
    private static readonly NameHash[] Holes = ["_Hole", "_Hole2", "_Hole3", "_Hole4"];

    /// <summary>Across a face and its hair, so close that a lamp post of 10 cm always hides two of these points or more.</summary>
    private static readonly float[] FacePoints = [-0.18f, -0.135f, -0.09f, -0.045f, 0, 0.045f, 0.09f, 0.135f, 0.18f];

    /// <summary>From the hips to the shoulders. A board over which only the face looks hides them all; a bed or a bench hides less, and stays.</summary>
    private static readonly float[] TrunkHeights = [0.6f, 0.8f, 1];
    private static readonly float[] TrunkPoints = [-0.1f, 0.1f];

    /// <summary>Along a foot.</summary>
    private static readonly float[] FootPoints = [-0.16f, 0, 0.16f];

    /// <summary>Directions from the camera, in halves of the picture's width and height.</summary>
    private static readonly float[] Columns = [-0.85f, -0.42f, 0, 0.42f, 0.85f];
    private static readonly float[] Rows = [-1, 0, 1];
    private static readonly float[] MiddleRows = [-0.33f, 0, 0.33f];

    private readonly List<Vector3> _goals = [];
    private readonly List<MeshRenderer> _found = [];

    /// <summary>Those before whom there are holes: the one whom the camera shows, then hidden friends, then others, who may soon be.</summary>
    private readonly List<WorldPlayer> _shown = [];

    /// <summary>And whether it fades as a whole.</summary>
    private readonly Dictionary<SceneObject, bool> _inTheWay = [];
    private readonly HashSet<SceneObject> _hiding = [];

    /// <summary>What hides somebody now, and since when.</summary>
    private readonly Dictionary<SceneObject, double> _hidingSince = [];

    /// <summary>The renderers, canvases and riders that have faded, when they were last in the way, and whether as a whole.</summary>
    private readonly Dictionary<Component, (double LastInTheWay, bool IsWhole)> _faded = [];
    private float _secondsToLook;

    /// <summary>Whether the user sees through it now along this line of sight.</summary>
    public static bool HasFaded(Renderer part, Ray sight) =>
        part.Overrides != null
        && part.Overrides.GetFloat(DitherLevel) > FadedLevel / 2
        && (
            part.Overrides.GetFloat(Whole) > 0.5f
            || Array.Exists(Holes, hole => IsInHole(part.Overrides.GetVector(hole), sight.Origin, sight.Direction))
        );

    /// <summary>A rider's feet are before the seat, and not below the head.</summary>
    public static Vector3 FeetBelowHead(WorldPlayer player) =>
        player.RidableItem != null ? player.Owner.Position - SeatDepth * player.Owner.Forward : player.Owner.Position;

    /// <summary>Whether this friend rides on something that has faded.</summary>
    public bool Hides(WorldPlayer rider) => _faded.ContainsKey(rider);

    /// <summary>Call it each frame.</summary>
    /// <param name="camera">Shows the player.</param>
    /// <param name="player">The one whom the camera follows.</param>
    /// <param name="isFirstPerson">The camera looks through the player's eyes.</param>
    public void Update(Camera camera, WorldPlayer player, bool isFirstPerson = false)
    {
        _shown.RemoveAll(static gone => gone == null);
        MoveHoles();
        _secondsToLook -= App.Time.Delta;
        if (_secondsToLook > 0)
            return;
        _secondsToLook = SecondsBetweenLooks;
        FindInTheWay(camera, player, isFirstPerson);
        // A seat may hide its rider's face and nothing else.
        if (_inTheWay.Count > 0 || player.RidableItem != null)
            KeepWhatCarries(camera, player);
        foreach (var (thing, isWhole) in _inTheWay)
        {
            // What a lamp shows only while it is on, too, or it would appear right before the camera when somebody switches it.
            foreach (var renderer in thing.GetAllBelow<Renderer>(inactiveToo: true))
                KeepFaded(renderer, isWhole);
            foreach (var canvas in thing.GetAllBelow<Canvas>())
                if (isWhole || _shown.Exists(player => IsInHole(canvas, HoleFor(player), camera.Owner.Position)))
                    KeepFaded(canvas, isWhole);
        }
        Restore(App.Time.Now - SecondsToStay);
    }

    /// <summary>Shows everything again.</summary>
    public void End() => Restore(double.PositiveInfinity);

    private void KeepFaded(Component part, bool isWhole)
    {
        if (!_faded.ContainsKey(part))
        {
            Fade(part, 1);
            if (part is Renderer renderer)
            {
                renderer.OwnValues().Set(Whole, isWhole ? 1 : 0);
                PutHoles(renderer.OwnValues());
            }
        }
        _faded[part] = (App.Time.Now, isWhole);
    }

    /// <summary>The holes follow the bodies. What begins or ceases to fade as a whole does so softly.</summary>
    private void MoveHoles()
    {
        var step = App.Time.Delta / SecondsToFade;
        foreach (var (part, (_, isWhole)) in _faded)
        {
            if (part == null || part is not Renderer renderer)
                continue;
            var values = renderer.OwnValues();
            var old = values.GetFloat(Whole);
            values.Set(Whole, old + Math.Clamp((isWhole ? 1 : 0) - old, -step, step));
            PutHoles(values);
        }
    }

    /// <summary>Those that are left over lie on the first one.</summary>
    private void PutHoles(ShaderValues values)
    {
        if (_shown.Count == 0)
            return;
        for (var i = 0; i < Holes.Length; i++)
            values.Set(Holes[i], HoleFor(_shown[i < _shown.Count ? i : 0]));
    }

    private static Vector4 HoleFor(WorldPlayer player) => new(FeetBelowHead(player) + BodyMiddle * Vector3.UnitY, 1 / HoleRadius);

    /// <summary>Its shape must equal that in "Thing.part.glsl".</summary>
    private static bool IsInHole(Vector4 hole, Vector3 eye, Vector3 way)
    {
        var toBody = hole.AsVector3() - eye;
        var ahead = Vector3.Dot(way, toBody);
        var offset = way * (toBody.LengthSquared() / ahead) - toBody;
        return ahead > 0 && (offset / new Vector3(1, HoleHeight, 1)).Length() * hole.W < 1;
    }

    /// <summary>Whether any part of the canvas is: the one that is nearest to the line of sight to the body.</summary>
    private static bool IsInHole(Canvas canvas, Vector4 hole, Vector3 eye)
    {
        var start = Vector3.Transform(eye, canvas.Owner.WorldToLocal);
        var way = Vector3.Transform(hole.AsVector3(), canvas.Owner.WorldToLocal) - start;
        var part = -start.Z / way.Z;
        if (part is not (> 0 and < 1))
            return false;
        var met = start + part * way;
        var area = canvas.Owner.Rect.Area;
        var nearest = new Vector3(Vector2.Clamp(new(met.X, met.Y), area.Min, area.Max), 0);
        return IsInHole(hole, eye, Vector3.Transform(nearest, canvas.Owner.LocalToWorld) - eye);
    }

    private void Restore(double before)
    {
        foreach (var (part, (lastInTheWay, _)) in _faded)
        {
            if (lastInTheWay >= before)
                continue;
            _faded.Remove(part);
            if (part != null)
                Fade(part, 0);
        }
    }

    private void FindInTheWay(Camera camera, WorldPlayer player, bool isFirstPerson)
    {
        var eye = camera.Owner;
        _inTheWay.Clear();
        foreach (var thing in FindCovering(camera, Rows, TouchDistance, minHidden: 1))
            _inTheWay[thing] = true;
        if (isFirstPerson)
            return;
        var distance = DistanceTo(player, eye);
        foreach (var thing in FindCovering(camera, MiddleRows, BeforePlayer * distance, MinCovered))
            _inTheWay.TryAdd(thing, false);
        FindHiding(eye, player);
        foreach (var thing in _hiding)
            if (!IsPassing(thing))
                _inTheWay.TryAdd(thing, false);
        foreach (var thing in _hidingSince.Keys)
            if (!_hiding.Contains(thing))
                _hidingSince.Remove(thing);
    }

    private void FindHiding(SceneObject eye, WorldPlayer player)
    {
        _hiding.Clear();
        FindBefore(eye, player);
        var friends = App
            .Scene.GetAll<WorldPlayer>()
            .Where(friend => friend != player && Vector3.Dot(friend.Owner.Position - eye.Position, eye.Forward) > 0)
            .OrderBy(friend => DistanceTo(friend, eye))
            .ToList();
        var hidden = new List<WorldPlayer>();
        foreach (var friend in friends)
            if (DistanceTo(friend, eye) < FriendDistance && FindBefore(eye, friend))
                hidden.Add(friend);
        _shown.Clear();
        _shown.Add(player);
        _shown.AddRange(hidden.Union(friends).Take(Holes.Length - 1));
    }

    private bool IsPassing(SceneObject thing)
    {
        _hidingSince.TryAdd(thing, App.Time.Now);
        return thing.GetAbove<WorldMovementSync>() is not null && App.Time.Now - _hidingSince[thing] < SecondsToPass;
    }

    private static float DistanceTo(WorldPlayer player, SceneObject eye) => Vector3.Distance(player.Owner.Position, eye.Position);

    /// <summary>Adds what hides this player. Returns whether anything does.</summary>
    private bool FindBefore(SceneObject eye, WorldPlayer shown)
    {
        _goals.Clear();
        AddGoals(eye, shown, FaceHeight, FacePoints);
        var things = FindBetween(eye.Position, MinHidden).ToList();
        _goals.Clear();
        foreach (var height in TrunkHeights)
            AddGoals(eye, shown, height, TrunkPoints);
        things.AddRange(FindBetween(eye.Position, _goals.Count));
        _hiding.UnionWith(things);
        return things.Count > 0;
    }

    /// <summary>Nobody is left sitting in the air: what a friend rides into the camera fades with them.</summary>
    private void KeepWhatCarries(Camera camera, WorldPlayer player)
    {
        var near = FindCovering(camera, Rows, TouchDistance, MinCovered).ToHashSet();
        var entered = near.Except(FindBelow(player)).ToHashSet();
        foreach (var anyone in App.Scene.GetAll<WorldPlayer>())
        {
            var below = FindBelow(anyone).ToArray();
            if (anyone.RidableItem != null && entered.Overlaps(below))
                KeepFaded(anyone, isWhole: true);
            else
                foreach (var thing in below)
                    _inTheWay.Remove(thing);
        }
        if (player.RidableItem == null)
            return;
        // But not a seat in which the camera is: from inside, a cloud would always hide its rider.
        _goals.Clear();
        AddGoals(camera.Owner, player, SeatedFaceHeight, FacePoints, ReachOfSeat);
        foreach (var thing in FindBetween(camera.Owner.Position, _goals.Count))
            if (!near.Contains(thing) && !MovesPast(thing, player))
                _inTheWay.TryAdd(thing, false);
    }

    /// <summary>A carousel before a bench would blink. What the rider moves along with stays where it is.</summary>
    private static bool MovesPast(SceneObject thing, WorldPlayer rider)
    {
        var movement = thing.GetAbove<WorldMovementSync>();
        return movement is not null && movement != rider.RidableItem!.Owner.GetAbove<WorldMovementSync>();
    }

    /// <summary>What stands in so many directions of the picture, up to this distance.</summary>
    private IEnumerable<SceneObject> FindCovering(Camera camera, float[] rows, float distance, int minHidden)
    {
        var eye = camera.Owner;
        var up = MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2) * eye.Up;
        var aside = up.Length() * camera.PixelSize.X / camera.PixelSize.Y * eye.Right;
        _goals.Clear();
        foreach (var column in Columns)
        foreach (var row in rows)
            _goals.Add(eye.Position + distance * Vector3.Normalize(eye.Forward + column * aside + row * up));
        // A room's window belongs to its wall: without the frame and the curtains, half of the picture would be a bare meadow.
        return FindBetween(eye.Position, minHidden).Where(static thing => thing.GetAbove<RoomWindowsParent>() == null);
    }

    /// <summary>Points across the player, as the camera sees them.</summary>
    private void AddGoals(SceneObject eye, WorldPlayer player, float height, float[] sides, float reach = Reach)
    {
        foreach (var side in sides)
        {
            var way = FeetBelowHead(player) + height * Vector3.UnitY + side * eye.Right - eye.Position;
            _goals.Add(eye.Position + way * MathF.Max(0, 1 - reach / way.Length()));
        }
    }

    /// <summary>What carries the player: all that is between their hips and the ground.</summary>
    private IEnumerable<SceneObject> FindBelow(WorldPlayer player)
    {
        var body = player.Owner;
        var feet = FeetBelowHead(player);
        _goals.Clear();
        foreach (var along in FootPoints)
            _goals.Add(feet + along * body.Forward - 0.2f * Vector3.UnitY);
        return FindBetween(feet + 0.8f * Vector3.UnitY, 1);
    }

    private IEnumerable<SceneObject> FindBetween(Vector3 eye, int minHidden)
    {
        _found.Clear();
        App.Graphics.FindBetween(eye, CollectionsMarshal.AsSpan(_goals), minHidden, ThingLayers, MaxWidth, _found);
        return _found.Where(static part => !IsHeld(part)).Select(WholeOf);
    }

    private static bool IsHeld(Renderer part) => part.Owner.GetAbove<RoomGimmickFurnitureAvatarAnimation>() is { Mode: not 0 };

    /// <summary>A piece of furniture, a thing that says so, or else a part of a model.</summary>
    private static SceneObject WholeOf(Renderer part)
    {
        if (part.Owner.GetAbove<RoomFurniture>() is { } furniture)
            return furniture.Model;
        if (part.Owner.GetAbove<WholeThing>() is { } thing)
            return thing.Owner;
        return part.Owner.Parent != null ? part.Owner.Parent : part.Owner;
    }

    /// <param name="part">A renderer or a canvas. A rider is hidden by whoever asks <see cref="Hides"/>.</param>
    /// <param name="share">1 hides it.</param>
    private static void Fade(Component part, float share)
    {
        if (part is WorldPlayer)
            return;
        part.KillTweens();
        if (part is not Renderer renderer)
        {
            var group = part.Owner.GetOrAdd<CanvasGroup>();
            Tween.Value(group.Alpha, 1 - share, SecondsToFade, now => group.Alpha = now).With(Ease.Linear).BoundTo(part);
            return;
        }
        var values = renderer.OwnValues();
        values.SetKeyword(FadingKeyword, true);
        Tween
            .Value(values.GetFloat(DitherLevel), share * FadedLevel, SecondsToFade, now => values.Set(DitherLevel, now))
            .With(Ease.Linear)
            .BoundTo(renderer)
            .Then(() => values.SetKeyword(FadingKeyword, share > 0));
    }
}
