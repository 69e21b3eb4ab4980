/*
 * Gives developer tools a way into the running world. A WorldDebug enters itself in the holder
 * when constructed and empties it at Dispose. Most of its properties store nothing: they read and
 * write the camera manager, the match configuration or the user's player directly. WorldDebugLog
 * is independent of this and passes messages straight to its subscribers.
 */
namespace Tesmira.Worlds;

/// <summary>Where the debug menu finds the running world.</summary>
public sealed class WorldDebugHolder
{
    /// <summary>Null while none runs.</summary>
    public WorldDebug? WorldDebug { get; set; }
}

/// <summary>Log lines of scene components for developers; the world's debug panel shows them.</summary>
public static class WorldDebugLog
{
    private static readonly AppLocal<Subject<string>> Lines = new(static () => new());

    /// <summary>
    /// A subject keeps no history: whoever subscribes late misses the earlier lines.
    /// </summary>
    public static Observable<string> OnLog => Lines.Value;

    public static void AddLog(string message) => Lines.Value.OnNext(message);
}

/// <summary>The switches that developers have in a world.</summary>
public sealed class WorldDebug : IDisposable
{
    private readonly WorldDebugHolder _holder;
    private readonly WorldCameraManager _cameraManager;
    private readonly WorldAvatarManager _avatarManager;
    private readonly DunmereMatchConfig _matchConfig;
    private bool _isWorldUIEnabled = true;

    public WorldDebug(WorldDebugHolder holder, WorldCameraManager cameraManager, WorldAvatarManager avatarManager, DunmereMatchConfig matchConfig)
    {
        _holder = holder;
        _cameraManager = cameraManager;
        _avatarManager = avatarManager;
        _matchConfig = matchConfig;
        // Comes after the fields are set, because from here on others can reach this object
        // through the holder.
        holder.WorldDebug = this;
    }

    /// <summary>
    /// Returns the number last set here, not the camera's own. The initial 90 goes straight into
    /// the backing field without running the setter, so it changes no camera.
    /// </summary>
    public int WorldCameraFOV
    {
        get;
        set
        {
            field = value;
            // The virtual camera takes precedence, and the plain one is set only without it. With
            // neither, the number is merely remembered.
            if (_cameraManager.VirtualCamera != null)
                _cameraManager.VirtualCamera.FieldOfView = value;
            else if (_cameraManager.Camera != null)
                _cameraManager.Camera.FieldOfView = value;
        }
    } = 90;

    /// <summary>
    /// Read from the camera's parameters, so it also shows a fix made elsewhere, as by the "/world
    /// camera fix" comment.
    /// </summary>
    public bool FixCamera
    {
        get => _cameraManager.Parameter.LookAtPositionOrigin is not null;
        set
        {
            // Without an avatar, switching on and switching off both do nothing, so the value read
            // afterwards may differ from the one written.
            if (MyPlayer() is not { Owner: var avatar })
                return;
            if (value)
                _cameraManager.SetLookAtPositionOrigin(avatar.Up, avatar.Position);
            else
                _cameraManager.ResetParameter();
        }
    }

    public bool AllowVisitor
    {
        get => _matchConfig.AllowVisitor.Value;
        set => _matchConfig.AllowVisitor.Value = value;
    }

    public int MaxVisitorCount
    {
        get => _matchConfig.MaxVisitorCount.Value;
        set => _matchConfig.MaxVisitorCount.Value = value;
    }

    /// <summary>
    /// Without a player it reads false, and a written value is dropped, not kept for the next
    /// avatar.
    /// </summary>
    public bool EnableInfiniteJump
    {
        get => MyPlayer()?.EnableInfiniteJump ?? false;
        set => MyPlayer()?.EnableInfiniteJump = value;
    }

    /// <summary>
    /// The cast cuts off fractions: 1.5 would read as 1, which is also the answer without a player.
    /// </summary>
    public int SpeedMultiplier
    {
        get => (int)(MyPlayer()?.SpeedMultiplier ?? 1);
        set => MyPlayer()?.SpeedMultiplier = value;
    }

    /// <summary>Hides the live's controls, the world's and the name plates, or shows them again.</summary>
    public void SwitchEnabledWorldUI()
    {
        _isWorldUIEnabled = !_isWorldUIEnabled;
        // Gathered anew at each switch. A canvas that is created while the others are hidden
        // therefore keeps its own state until the next call.
        IEnumerable<Canvas?> canvases =
        [
            .. App.Scene.GetAll<LiveRootPresenter>().Select(static live => live.Owner.GetBelow<Canvas>()),
            .. App.Scene.GetAll<WorldControls>(inactiveToo: true).Select(static controls => controls.Owner.GetAbove<Canvas>()),
            .. App.Scene.GetAll<WorldNameplate>().Select(static plate => plate.Owner.GetBelow<Canvas>()),
        ];
        // Each canvas gets the common state instead of being toggled by itself, so one that is
        // listed twice or was out of step still ends up like the rest. Objects without a canvas
        // give null here.
        foreach (var canvas in canvases)
            if (canvas != null)
                canvas.Enabled = _isWorldUIEnabled;
    }

    public void Dispose() => _holder.WorldDebug = null;

    /// <summary>
    /// Looked up at each use and not cached, because the avatar can come and go while this object
    /// lives.
    /// </summary>
    private WorldPlayer? MyPlayer() => _avatarManager.FindMyAvatar()?.WorldPlayer;
}
