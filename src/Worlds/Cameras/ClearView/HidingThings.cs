namespace Tesmira.Worlds;

/// <summary>Finds what hides people: the player whom the camera shows, and in a room also friends.</summary>
public sealed class HidingThings(ThingFinder finder)
{
    private const float FaceHeight = 1.25f;
    private const float SeatedFaceHeight = 0.95f;

    /// <summary>Below a parasol's edge that hides it, only the chin would look out.</summary>
    private const float ForeheadHeight = 1.38f;

    /// <summary>Across a face and its hair. Ropes never hide them all, and stay.</summary>
    private static readonly float[] FacePoints = [-0.18f, -0.09f, 0, 0.09f, 0.18f];

    /// <summary>From the hips to the shoulders. A board over which only the face looks hides them all; a bed or a bench hides less, and stays.</summary>
    private static readonly float[] TrunkHeights = [0.6f, 0.8f, 1];
    private static readonly float[] TrunkPoints = [-0.18f, 0.18f];

    /// <summary>From the knees to the face. A post right before a player hides one of these lines all the way up.</summary>
    private static readonly float[] BodyHeights = [0.5f, 0.75f, 1, FaceHeight];
    private static readonly float[] BodyLines = [-0.08f, 0, 0.08f];

    private static readonly float[] LegHeights = [0.1f, 0.3f, 0.5f];

    /// <summary>Who sits can't step aside from behind a plant: it makes way although it hides only so many points of their face.</summary>
    private const int MostOfFace = 3;

    /// <summary>So closely across a friend's face that the post of a swing behind which one eye is gone hides two, and a rope only one.</summary>
    private static readonly float[] FriendFacePoints = [-0.1f, -0.075f, -0.05f, -0.025f, 0, 0.025f, 0.05f, 0.075f, 0.1f];
    private const int MinHiddenOfFriend = 2;

    /// <summary>So closely across the face and the chest of who sits that a post of furniture before them hides as many as this.</summary>
    private static readonly float[] PostPoints = [-0.12f, -0.08f, -0.04f, 0, 0.04f, 0.08f, 0.12f];
    private static readonly float[] PostHeights = [0.7f, SeatedFaceHeight];
    private const int MinHiddenByPost = 3;

    /// <summary>The back of their own seat doesn't hide who sits.</summary>
    private const float ReachOfSeat = 0.5f;

    /// <summary>From the camera: across a room. What hides a friend further away is part of the world.</summary>
    private const float FriendDistance = 8;

    /// <summary>What moves by itself, as a carousel does, has mostly passed by before it has hidden somebody for so long.</summary>
    private const float SecondsToPass = 2;

    private readonly HashSet<SceneObject> _hiding = [];

    /// <summary>What hides somebody now, and since when.</summary>
    private readonly Dictionary<SceneObject, double> _hidingSince = [];

    /// <summary>What hides somebody's whole head, as the end of a bed or the back of an armchair does.</summary>
    /// <param name="eye">Where the camera would be.</param>
    /// <param name="right">Of the camera.</param>
    /// <returns>Valid until the next search.</returns>
    public List<SceneObject> FindBeforeHead(WorldPlayer player, Vector3 eye, Vector3 right) =>
        finder.FindBefore(player, eye, right, [FaceHeightOf(player)], FacePoints);

    /// <summary>What hides a leg of the player, or of a friend.</summary>
    /// <returns>Valid until the next search.</returns>
    public HashSet<SceneObject> FindBeforeLegs(SceneObject eye, WorldPlayer player)
    {
        _hiding.Clear();
        foreach (var anyone in App.Scene.GetAll<WorldPlayer>())
            if (anyone == player || IsNearby(eye, anyone))
                _hiding.UnionWith(finder.FindBefore(anyone, eye.Position, eye.Right, LegHeights, TrunkPoints, minHidden: 1));
        return _hiding;
    }

    public void AddHiding(HashSet<SceneObject> inTheWay, SceneObject eye, WorldPlayer player)
    {
        _hiding.Clear();
        foreach (var friend in App.Scene.GetAll<WorldPlayer>())
            if (friend != player && IsNearby(eye, friend))
            {
                // The post of a swing slants, and hides none of a body's lines all the way up.
                FindBefore(eye, friend, [FaceHeightOf(friend)], FriendFacePoints, MinHiddenOfFriend);
                FindBefore(eye, friend, TrunkHeights, TrunkPoints);
            }
        // Gates and boards would vanish whenever somebody walks behind them.
        _hiding.RemoveWhere(static thing => !ThingFinder.IsFurniture(thing));
        FindBefore(eye, player, [FaceHeight], FacePoints);
        FindBefore(eye, player, TrunkHeights, TrunkPoints);
        if (player.RidableItem == null)
            FindBefore(eye, player, [ForeheadHeight], FacePoints);
        foreach (var line in BodyLines)
            FindBefore(eye, player, BodyHeights, [line]);
        foreach (var thing in _hiding)
        {
            _hidingSince.TryAdd(thing, App.Time.Now);
            if (thing.GetAbove<WorldMovementSync>() is null || App.Time.Now - _hidingSince[thing] >= SecondsToPass)
                inTheWay.Add(thing);
        }
        foreach (var thing in _hidingSince.Keys)
            if (!_hiding.Contains(thing))
                _hidingSince.Remove(thing);
    }

    /// <summary>What hides the face of who sits, such as a plant, or in a room a post before face or chest.</summary>
    public void AddBeforeRider(HashSet<SceneObject> inTheWay, SceneObject eye, WorldPlayer rider)
    {
        foreach (var thing in finder.FindBefore(rider, eye.Position, eye.Right, [SeatedFaceHeight], FacePoints, MostOfFace, ReachOfSeat))
            if (!MovesPast(thing, rider))
                inTheWay.Add(thing);
        // In a room, the post of a swing would stay before them, too.
        foreach (var thing in finder.FindBefore(rider, eye.Position, eye.Right, PostHeights, PostPoints, MinHiddenByPost, ReachOfSeat))
            if (ThingFinder.IsFurniture(thing))
                inTheWay.Add(thing);
    }

    /// <param name="minHidden">All by default.</param>
    private void FindBefore(SceneObject eye, WorldPlayer shown, ReadOnlySpan<float> heights, ReadOnlySpan<float> sides, int? minHidden = null) =>
        _hiding.UnionWith(finder.FindBefore(shown, eye.Position, eye.Right, heights, sides, minHidden));

    private static float FaceHeightOf(WorldPlayer player) => player.RidableItem == null ? FaceHeight : SeatedFaceHeight;

    /// <summary>A carousel before a bench would blink. What the rider moves along with stays where it is.</summary>
    private static bool MovesPast(SceneObject thing, WorldPlayer rider)
    {
        var movement = thing.GetAbove<WorldMovementSync>();
        return movement is not null && movement != rider.RidableItem!.Owner.GetAbove<WorldMovementSync>();
    }

    private static bool IsNearby(SceneObject eye, WorldPlayer friend)
    {
        var way = friend.Owner.Position - eye.Position;
        return way.Length() < FriendDistance && Vector3.Dot(way, eye.Forward) > 0;
    }
}
