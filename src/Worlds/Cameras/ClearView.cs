using System.Runtime.InteropServices;

namespace Tesmira.Worlds;

/// <summary>
/// Fades whole things that are in the way of the camera: they hide the player whom it shows, cover much of the picture before the player, stand in its
/// foreground, as a post does, or touch the camera. In a room, also furniture that hides a friend. Furniture lower than the camera may stand in the
/// foreground. What a player sits or stands on, or holds, stays, unless a friend rides it into the camera: then both fade.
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

    /// <summary>Nothing is in a hurry to come back.</summary>
    private const float SecondsToReturn = 0.4f;
    private const float SecondsBetweenLooks = 0.1f;

    /// <summary>A thing stays faded for so long after it was last in the way, or a row of posts would flicker when somebody walks behind it.</summary>
    private const float SecondsToStay = 1;

    /// <summary>What moves by itself, as a carousel does, has mostly passed by before it has hidden somebody for so long.</summary>
    private const float SecondsToPass = 2;

    /// <summary>A seat stays for so long after its rider has got up, until the view has followed them. Else it would blink.</summary>
    private const float SecondsToLeave = 2;

    /// <summary>What is nearer than this to the camera fades wherever it is in the picture.</summary>
    private const float TouchDistance = 1;

    /// <summary>What a carousel carries its rider's camera past fades from here on, also beside the picture: any nearer, a lamp post would fill it.</summary>
    private static readonly Vector3 PassingReach = new(2.5f, 0.5f, 2.5f);

    /// <summary>Much of the picture: so many of the directions around its middle.</summary>
    private const int MinCovered = 6;

    /// <summary>What is nearer than this to the camera fades if it covers a twentieth of the picture at its lower edge.</summary>
    private const float ForegroundDistance = 2.5f;
    private const int MinCoveredByForeground = 4;
    private const float MinObstacleHeight = 0.2f;

    /// <summary>What stands beside a player may be large. So only this part of the way to them counts.</summary>
    private const float BeforePlayer = 0.6f;

    /// <summary>What is this near to a player does not hide them.</summary>
    private const float Reach = 0.2f;

    /// <summary>Nor does the back of their own seat.</summary>
    private const float ReachOfSeat = 0.5f;

    private const float FaceHeight = 1.25f;
    private const float SeatedFaceHeight = 0.95f;

    /// <summary>Below a parasol's edge that hides it, only the chin would look out.</summary>
    private const float ForeheadHeight = 1.38f;

    /// <summary>From the camera: across a room. What hides a friend further away is part of the world.</summary>
    private const float FriendDistance = 8;

    /// <summary>From a rider's feet back to the middle of the seat.</summary>
    public const float SeatDepth = 0.3f;

    private static readonly NameHash DitherLevel = "_DitherLevel";

    /// <summary>Across a face and its hair. Ropes never hide them all, and stay.</summary>
    private static readonly float[] FacePoints = [-0.18f, -0.09f, 0, 0.09f, 0.18f];

    /// <summary>Who sits can't step aside from behind a plant: it makes way although it hides only so many of these points.</summary>
    private const int MostOfFace = 3;

    /// <summary>So closely across the face and the chest of who sits that a post of furniture before them hides as many as this.</summary>
    private static readonly float[] PostPoints = [-0.12f, -0.08f, -0.04f, 0, 0.04f, 0.08f, 0.12f];
    private static readonly float[] PostHeights = [0.7f, SeatedFaceHeight];
    private const int MinHiddenByPost = 3;

    /// <summary>From the hips to the shoulders. A board over which only the face looks hides them all; a bed or a bench hides less, and stays.</summary>
    private static readonly float[] TrunkHeights = [0.6f, 0.8f, 1];
    private static readonly float[] TrunkPoints = [-0.18f, 0.18f];

    /// <summary>From the knees to the face. A post right before a player hides one of these lines all the way up.</summary>
    private static readonly float[] BodyHeights = [0.5f, 0.75f, 1, FaceHeight];
    private static readonly float[] BodyLines = [-0.08f, 0, 0.08f];

    private static readonly float[] LegHeights = [0.1f, 0.3f, 0.5f];

    /// <summary>Along a foot.</summary>
    private static readonly float[] FootPoints = [-0.16f, 0, 0.16f];

    /// <summary>Directions from the camera, in halves of the picture's width and height.</summary>
    private static readonly float[] Columns = [-0.85f, -0.42f, 0, 0.42f, 0.85f];
    private static readonly float[] Rows = [-1, 0, 1];
    private static readonly float[] MiddleRows = [-0.33f, 0, 0.33f];
    private static readonly float[] ManyColumns = [-0.9f, -0.7f, -0.5f, -0.3f, -0.1f, 0.1f, 0.3f, 0.5f, 0.7f, 0.9f];
    private static readonly float[] ManyRows = [-0.9f, -0.6f, -0.3f, 0, 0.3f, 0.6f, 0.9f];
    private static readonly float[] ForegroundRows = [-1, -0.8f, -0.6f, -0.4f];

    /// <summary>What has faded and would cover so many directions all over the picture again stays away, or it would come back before who stands still.</summary>
    private const int MinCoveredByReturn = 4;

    /// <summary>Low furniture that hides legs fades if it covers a sixth of the picture.</summary>
    private const int MinCoveredByLow = 12;

    /// <summary>Between two columns, a metre before the camera: in a window of any width, no post as thin as a hand's width slips through.</summary>
    private const float PostStep = 0.02f;

    /// <summary>More than the pole of a lamp covers, and less than the post of a swing.</summary>
    private const int MinCoveredByPosts = 5;

    /// <summary>Even low furniture fades where the camera comes this near to it.</summary>
    private const float EnterDistance = 0.8f;

    /// <summary>In looks: before the camera is there, it must have been seen and have faded.</summary>
    private const float LooksAhead = 1 + SecondsToFade / SecondsBetweenLooks;

    /// <summary>In metres from look to look. A camera that moves further has jumped.</summary>
    private const float MaxStep = 1;

    private readonly List<Vector3> _goals = [];
    private readonly List<MeshRenderer> _found = [];

    /// <summary>To which these belong. Each search refills it.</summary>
    private readonly List<SceneObject> _things = [];
    private readonly HashSet<SceneObject> _inTheWay = [];
    private readonly HashSet<SceneObject> _hiding = [];

    /// <summary>What hides somebody now, and since when.</summary>
    private readonly Dictionary<SceneObject, double> _hidingSince = [];

    /// <summary>What somebody sits on, or sat on last at that time.</summary>
    private readonly Dictionary<SceneObject, double> _ridden = [];

    /// <summary>The renderers, canvases and riders that have faded, and when they were last in the way.</summary>
    private readonly Dictionary<Component, double> _faded = [];
    private float _secondsToLook;

    /// <summary>Across the whole picture, for a window of this shape.</summary>
    private float[] _postColumns = [];
    private float _halfWidth;
    private readonly HashSet<MeshRenderer> _posts = [];

    /// <summary>Where the camera was at the last look.</summary>
    private Vector3 _lastEye;

    /// <summary>Whether the user sees through it now.</summary>
    public static bool HasFaded(Renderer part) => part.Overrides != null && part.Overrides.GetFloat(DitherLevel) > FadedLevel / 2;

    /// <summary>The light around a lamp hides nothing. Or a lamp near the camera would vanish when somebody switches it on.</summary>
    public static bool IsLight(Renderer part) => part.SharedMaterials is [{ Shader.Name: "Room/Glow" }];

    /// <summary>The feet of who sits are before the seat, and not below the head.</summary>
    public static Vector3 FeetBelowHead(WorldPlayer player) =>
        player.RidableItem != null && !player.RidableItem.IsStoodOn
            ? player.Owner.Position - SeatDepth * player.Owner.Forward
            : player.Owner.Position;

    /// <summary>Whether this friend rides on something that has faded.</summary>
    public bool Hides(WorldPlayer rider) => _faded.ContainsKey(rider);

    /// <summary>What hides somebody's whole head, as the end of a bed or the back of an armchair does.</summary>
    /// <param name="eye">Where the camera would be.</param>
    /// <param name="right">Of the camera.</param>
    /// <returns>Valid until the next search.</returns>
    public List<SceneObject> FindBefore(WorldPlayer player, Vector3 eye, Vector3 right)
    {
        _goals.Clear();
        AddGoals(eye, right, player, player.RidableItem == null ? FaceHeight : SeatedFaceHeight, FacePoints);
        return FindBetween(eye, _goals.Count);
    }

    /// <summary>Call it each frame.</summary>
    /// <param name="camera">Shows the player.</param>
    /// <param name="player">The one whom the camera follows.</param>
    /// <param name="isFirstPerson">The camera looks through the player's eyes.</param>
    /// <param name="entered">In which the camera is.</param>
    /// <param name="isCarried">The camera moves past things by itself.</param>
    public void Update(Camera camera, WorldPlayer player, bool isFirstPerson = false, WholeThing? entered = null, bool isCarried = false)
    {
        _secondsToLook -= App.Time.Delta;
        if (_secondsToLook > 0)
            return;
        _secondsToLook = SecondsBetweenLooks;
        FindInTheWay(camera, player, isFirstPerson);
        if (isCarried && !isFirstPerson)
            FindPassing(camera.Owner.Position);
        if (entered != null)
            _inTheWay.Add(entered.Owner);
        if (player.RidableItem != null)
            FindBeforeRider(camera.Owner, player);
        // Last: a friend's bed stays, whomever it hides.
        KeepWhatCarries(camera, player);
        // What stands on a faded shelf would hover.
        foreach (var piece in App.Scene.GetAll<RoomFurniture>())
            if (piece.ParentFurniture != null && _inTheWay.Contains(piece.ParentFurniture.Model))
                _inTheWay.Add(piece.Model);
        foreach (var thing in _inTheWay)
        {
            // What a lamp shows only while it is on, too, or it would appear right before the camera when somebody switches it.
            foreach (var renderer in thing.GetAllBelow<Renderer>(inactiveToo: true))
                KeepFaded(renderer);
            foreach (var canvas in thing.GetAllBelow<Canvas>())
                KeepFaded(canvas);
        }
        Restore(App.Time.Now - SecondsToStay);
    }

    /// <summary>Shows everything again.</summary>
    public void End() => Restore(double.PositiveInfinity);

    private void KeepFaded(Component part)
    {
        if (!_faded.ContainsKey(part))
            Fade(part, 1);
        _faded[part] = App.Time.Now;
    }

    private void Restore(double before)
    {
        foreach (var (part, lastInTheWay) in _faded)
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
        var step = eye.Position - _lastEye;
        _lastEye = eye.Position;
        _inTheWay.Clear();
        _inTheWay.UnionWith(FindCovering(camera, Columns, Rows, TouchDistance, minHidden: 1));
        if (isFirstPerson)
        {
            // Whoever steps up to a board doesn't want to look through it.
            _inTheWay.RemoveWhere(thing => thing.GetAllBelow<ViewTarget>().Any(target => target.IsBefore(eye.Position)));
            return;
        }
        var distance = Vector3.Distance(eye.Position, player.Owner.Position);
        _inTheWay.UnionWith(FindCovering(camera, Columns, MiddleRows, BeforePlayer * distance, MinCovered));
        var foreground = Math.Min(ForegroundDistance, BeforePlayer * distance);
        _inTheWay.UnionWith(FindCovering(camera, ManyColumns, ForegroundRows, foreground, MinCoveredByForeground).Where(IsObstacle));
        if (App.Scene.Get<RoomFurniture>() != null)
        {
            // A room is too full to fade each lamp, but the posts of a swing do.
            foreach (var thing in FindCovering(camera, PostColumnsOf(camera), ForegroundRows, foreground, MinCoveredByPosts))
                if (thing.GetAbove<RoomFurniture>() != null && !IsLowFurniture(thing, eye.Position.Y))
                    _inTheWay.Add(thing);
            foreach (var thing in FindCovering(camera, ManyColumns, ManyRows, distance, MinCoveredByLow))
                if (IsLowFurniture(thing, eye.Position.Y))
                    _inTheWay.Add(thing);
            KeepLowFurniture(eye, player);
            var ahead = step.Length() < MaxStep ? LooksAhead * step : Vector3.Zero;
            _inTheWay.UnionWith(FindCovering(camera, ManyColumns, ManyRows, EnterDistance, minHidden: 1, ahead));
        }
        else
        {
            FindPosts(camera, foreground);
            _inTheWay.UnionWith(_posts.Select(WholeOf).Where(IsObstacle));
        }
        _hiding.Clear();
        foreach (var friend in App.Scene.GetAll<WorldPlayer>())
            if (friend != player && IsNearby(eye, friend))
                FindBefore(eye, friend);
        // Gates and boards would vanish whenever somebody walks behind them.
        _hiding.RemoveWhere(static thing => thing.GetAbove<RoomFurniture>() == null);
        FindBefore(eye, player);
        if (player.RidableItem == null)
            FindBefore(eye, player, [ForeheadHeight], FacePoints);
        foreach (var line in BodyLines)
            FindBefore(eye, player, BodyHeights, [line]);
        // In a room, furniture comes back as soon as it hides nobody, and so does a board that one can read.
        if (_faded.Count > 0)
            foreach (var thing in FindCovering(camera, ManyColumns, ManyRows, distance, MinCoveredByReturn))
                if (HasMadeWay(thing) && thing.GetAbove<RoomFurniture>() == null && !IsReadable(thing, eye.Position) && IsObstacle(thing))
                    _inTheWay.Add(thing);
        _inTheWay.UnionWith(_hiding.Where(thing => !IsPassing(thing)));
        foreach (var thing in _hidingSince.Keys)
            if (!_hiding.Contains(thing))
                _hidingSince.Remove(thing);
    }

    /// <summary>The meshes that stand before all of these rows, from the picture's lower edge up.</summary>
    private void FindPosts(Camera camera, float distance)
    {
        _posts.Clear();
        foreach (var row in ForegroundRows)
        {
            FindCovering(camera, PostColumnsOf(camera), [row], distance, minHidden: 1);
            if (row == ForegroundRows[0])
                _posts.UnionWith(_found);
            else
                _posts.IntersectWith(_found);
            if (_posts.Count == 0)
                return;
        }
    }

    private float[] PostColumnsOf(Camera camera)
    {
        var halfWidth = HalfHeightOf(camera) * camera.PixelSize.X / camera.PixelSize.Y;
        if (halfWidth != _halfWidth)
        {
            _halfWidth = halfWidth;
            var half = (int)(halfWidth / PostStep);
            _postColumns = [.. Enumerable.Range(-half, 2 * half + 1).Select(step => step * PostStep / halfWidth)];
        }
        return _postColumns;
    }

    /// <summary>Of the picture, a metre before the camera.</summary>
    private static float HalfHeightOf(Camera camera) => MathF.Tan(float.DegreesToRadians(camera.FieldOfView) / 2);

    /// <summary>
    /// Furniture lower than the camera, such as a bed, stays unless somebody's legs are behind it. Otherwise there would be bare floor where one knows it
    /// to be.
    /// </summary>
    private void KeepLowFurniture(SceneObject eye, WorldPlayer player)
    {
        _goals.Clear();
        foreach (var anyone in App.Scene.GetAll<WorldPlayer>())
            if (anyone == player || IsNearby(eye, anyone))
                foreach (var height in LegHeights)
                    AddGoals(eye.Position, eye.Right, anyone, height, TrunkPoints);
        var hiding = FindBetween(eye.Position, 1);
        _inTheWay.RemoveWhere(thing => IsLowFurniture(thing, eye.Position.Y) && !hiding.Contains(thing));
    }

    private static bool IsLowFurniture(SceneObject thing, float eyeHeight) =>
        thing.GetAbove<RoomFurniture>() != null && thing.GetAllBelow<MeshRenderer>().All(part => part.Bounds.Max.Y < eyeHeight);

    private static bool IsReadable(SceneObject thing, Vector3 eye) =>
        thing.GetAllBelow<ViewTarget>().Any(target => Vector3.Dot(target.Owner.Position - eye, target.Owner.Forward) > 0);

    private bool HasMadeWay(SceneObject thing) => thing.GetAllBelow<MeshRenderer>().Any(_faded.ContainsKey);

    private void FindPassing(Vector3 eye)
    {
        _found.Clear();
        App.Graphics.FindWithin(new Bounds(eye - PassingReach, eye + PassingReach), ThingLayers, MaxWidth, _found);
        _inTheWay.UnionWith(_found.Select(WholeOf).Where(IsObstacle));
    }

    private bool IsPassing(SceneObject thing)
    {
        _hidingSince.TryAdd(thing, App.Time.Now);
        return thing.GetAbove<WorldMovementSync>() is not null && App.Time.Now - _hidingSince[thing] < SecondsToPass;
    }

    private static bool IsNearby(SceneObject eye, WorldPlayer friend)
    {
        var way = friend.Owner.Position - eye.Position;
        return way.Length() < FriendDistance && Vector3.Dot(way, eye.Forward) > 0;
    }

    private void FindBefore(SceneObject eye, WorldPlayer shown)
    {
        FindBefore(eye, shown, [FaceHeight], FacePoints);
        FindBefore(eye, shown, TrunkHeights, TrunkPoints);
    }

    /// <summary>What hides all of these points.</summary>
    private void FindBefore(SceneObject eye, WorldPlayer shown, float[] heights, float[] sides)
    {
        _goals.Clear();
        foreach (var height in heights)
            AddGoals(eye.Position, eye.Right, shown, height, sides);
        _hiding.UnionWith(FindBetween(eye.Position, _goals.Count));
    }

    /// <summary>Nobody is left sitting in the air: what a friend rides into the camera fades with them.</summary>
    private void KeepWhatCarries(Camera camera, WorldPlayer player)
    {
        var near = FindCovering(camera, Columns, Rows, TouchDistance, MinCovered).ToHashSet();
        var entered = near.Except(FindBelow(player)).ToHashSet();
        foreach (var anyone in App.Scene.GetAll<WorldPlayer>())
        {
            var below = FindBelow(anyone);
            if (anyone.RidableItem != null && entered.Overlaps(below))
            {
                KeepFaded(anyone);
                foreach (var thing in below)
                    _ridden.Remove(thing);
            }
            else
            {
                _inTheWay.ExceptWith(below);
                if (anyone.RidableItem != null)
                    foreach (var thing in below)
                        _ridden[thing] = App.Time.Now;
                // Who sits down on a sofa that has just made way doesn't sit in the air.
                foreach (var thing in below)
                foreach (var renderer in thing.GetAllBelow<Renderer>(inactiveToo: true))
                    if (_faded.ContainsKey(renderer))
                        _faded[renderer] = double.NegativeInfinity;
            }
        }
        foreach (var (thing, since) in _ridden)
            if (App.Time.Now - since < SecondsToLeave)
                _inTheWay.Remove(thing);
            else
                _ridden.Remove(thing);
    }

    /// <summary>What hides the face of who sits, such as a plant, or in a room a post before face or chest.</summary>
    private void FindBeforeRider(SceneObject eye, WorldPlayer rider)
    {
        _goals.Clear();
        AddGoals(eye.Position, eye.Right, rider, SeatedFaceHeight, FacePoints, ReachOfSeat);
        _inTheWay.UnionWith(FindBetween(eye.Position, MostOfFace).Where(thing => !MovesPast(thing, rider)));
        // In a room, the post of a swing would stay before them, too.
        _goals.Clear();
        foreach (var height in PostHeights)
            AddGoals(eye.Position, eye.Right, rider, height, PostPoints, ReachOfSeat);
        _inTheWay.UnionWith(FindBetween(eye.Position, MinHiddenByPost).Where(thing => thing.GetAbove<RoomFurniture>() != null));
    }

    /// <summary>A carousel before a bench would blink. What the rider moves along with stays where it is.</summary>
    private static bool MovesPast(SceneObject thing, WorldPlayer rider)
    {
        var movement = thing.GetAbove<WorldMovementSync>();
        return movement is not null && movement != rider.RidableItem!.Owner.GetAbove<WorldMovementSync>();
    }

    /// <summary>What stands in so many directions of the picture, up to this distance.</summary>
    /// <param name="ahead">From the camera to where it will be.</param>
    private List<SceneObject> FindCovering(Camera camera, float[] columns, float[] rows, float distance, int minHidden, Vector3 ahead = default)
    {
        var eye = camera.Owner;
        var up = HalfHeightOf(camera) * eye.Up;
        var aside = up.Length() * camera.PixelSize.X / camera.PixelSize.Y * eye.Right;
        _goals.Clear();
        foreach (var column in columns)
        foreach (var row in rows)
            _goals.Add(eye.Position + ahead + distance * Vector3.Normalize(eye.Forward + column * aside + row * up));
        // A room's window belongs to its wall: without the frame and the curtains, half of the picture would be a bare meadow.
        var covering = FindBetween(eye.Position, minHidden);
        covering.RemoveAll(static thing => thing.GetAbove<RoomWindowsParent>() != null);
        return covering;
    }

    /// <summary>Points across the player, as the camera sees them.</summary>
    private void AddGoals(Vector3 eye, Vector3 right, WorldPlayer player, float height, float[] sides, float reach = Reach)
    {
        foreach (var side in sides)
        {
            var way = FeetBelowHead(player) + height * Vector3.UnitY + side * right - eye;
            _goals.Add(eye + way * MathF.Max(0, 1 - reach / way.Length()));
        }
    }

    /// <summary>What carries the player: all that is between their hips and the ground.</summary>
    /// <returns>Valid until the next search.</returns>
    public List<SceneObject> FindBelow(WorldPlayer player)
    {
        var body = player.Owner;
        var feet = FeetBelowHead(player);
        _goals.Clear();
        foreach (var along in FootPoints)
            _goals.Add(feet + along * body.Forward - 0.2f * Vector3.UnitY);
        return FindBetween(feet + 0.8f * Vector3.UnitY, 1);
    }

    private List<SceneObject> FindBetween(Vector3 eye, int minHidden)
    {
        _found.Clear();
        App.Graphics.FindBetween(eye, CollectionsMarshal.AsSpan(_goals), minHidden, ThingLayers, MaxWidth, _found);
        _things.Clear();
        foreach (var part in _found)
            if (!IsHeld(part) && !IsLight(part))
                _things.Add(WholeOf(part));
        return _things;
    }

    /// <summary>Not what lies flat, such as a rug or a path, nor what passes by itself.</summary>
    private static bool IsObstacle(SceneObject thing) =>
        thing.GetAbove<WorldMovementSync>() is null && thing.GetAllBelow<MeshRenderer>().Any(static part => part.Bounds.Size.Y > MinObstacleHeight);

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
        var seconds = share > 0 ? SecondsToFade : SecondsToReturn;
        if (part is not Renderer renderer)
        {
            var group = part.Owner.GetOrAdd<CanvasGroup>();
            group.TakesTouches = share == 0;
            Tween.Value(group.Alpha, 1 - share, seconds, now => group.Alpha = now).With(Ease.Linear).BoundTo(part);
            return;
        }
        var values = renderer.OwnValues();
        values.SetKeyword(FadingKeyword, true);
        Tween
            .Value(values.GetFloat(DitherLevel), share * FadedLevel, seconds, now => values.Set(DitherLevel, now))
            .With(Ease.Linear)
            .BoundTo(renderer)
            .Then(() => values.SetKeyword(FadingKeyword, share > 0));
    }
}
