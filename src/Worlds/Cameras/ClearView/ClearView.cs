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

    public const float SecondsBetweenLooks = 0.1f;

    private readonly ThingFinder _finder = new();
    private readonly FadedThings _faded = new();
    private readonly HidingThings _hiding;
    private readonly CoveringThings _covering;
    private readonly CarryingThings _carrying;
    private readonly HashSet<SceneObject> _inTheWay = [];
    private float _secondsToLook;

    public ClearView()
    {
        _hiding = new HidingThings(_finder);
        _covering = new CoveringThings(_finder, _hiding, _faded);
        _carrying = new CarryingThings(_finder, _covering, _faded);
    }

    /// <summary>Whether this friend rides on something that has faded.</summary>
    public bool Hides(WorldPlayer rider) => _faded.Contains(rider);

    /// <summary>What hides somebody's whole head from this eye.</summary>
    /// <returns>Valid until the next search.</returns>
    public List<SceneObject> FindBeforeHead(WorldPlayer player, Vector3 eye, Vector3 right) => _hiding.FindBeforeHead(player, eye, right);

    /// <summary>What carries the player.</summary>
    /// <returns>Valid until the next search.</returns>
    public List<SceneObject> FindBelow(WorldPlayer player) => _finder.FindBelow(player);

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
        _faded.TurnTo(camera.Owner.Rotation);
        _inTheWay.Clear();
        _covering.AddCovering(_inTheWay, camera, player, isFirstPerson);
        if (!isFirstPerson)
        {
            _hiding.AddHiding(_inTheWay, camera.Owner, player);
            if (isCarried)
                _covering.AddPassing(_inTheWay, camera.Owner.Position);
        }
        if (entered != null)
            _inTheWay.Add(entered.Owner);
        if (player.RidableItem != null)
            _hiding.AddBeforeRider(_inTheWay, camera.Owner, player);
        // Last: a friend's bed stays, whomever it hides.
        _carrying.Keep(_inTheWay, camera, player);
        // What stands on a faded shelf would hover.
        foreach (var piece in App.Scene.GetAll<RoomFurniture>())
            if (piece.ParentFurniture != null && _inTheWay.Contains(piece.ParentFurniture.Model))
                _inTheWay.Add(piece.Model);
        foreach (var thing in _inTheWay)
            _faded.Fade(thing);
        _faded.ShowOthers();
    }

    /// <summary>Shows everything again.</summary>
    public void End() => _faded.ShowAll();
}
