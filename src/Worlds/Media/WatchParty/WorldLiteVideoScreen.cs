namespace Tesmira.Worlds;

/// <summary>A screen of the watch party: the video, and a cover for each other state. Several may have one id.</summary>
public sealed class WorldLiteVideoScreen : Component
{
    private static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(0.25);

    [Authored]
    private readonly SceneObject? _screen;

    [Authored]
    private readonly SceneObject? _waitingCover;

    [Authored]
    private readonly SceneObject? _loadingCover;

    [Authored]
    private readonly SceneObject? _syncingCover;

    [Authored]
    private readonly SceneObject? _errorCover;

    /// <summary>Asks people to come closer. It would shine through the panels of those who can't walk meanwhile.</summary>
    [Authored]
    private readonly SceneObject? _call;

    public enum Mode
    {
        Waiting,
        Loading,
        Syncing,
        Playing,
        Error,
    }

    [Authored]
    public int ScreenId { get; private set; } = 1;

    /// <summary>In the order of <see cref="Mode"/>.</summary>
    private SceneObject?[] Faces => [_waitingCover, _loadingCover, _syncingCover, _screen, _errorCover];

    protected override void OnStart()
    {
        if (_call != null && Owner.GetAbove<WorldStage>() is { } stage)
            Observable.Interval(LookInterval).Subscribe(_ => _call.Active = stage.CanWalk).AddTo(this);
    }

    /// <summary>A screen that lacks one of the covers stays as it is in the scene.</summary>
    public void Setup()
    {
        if (Faces.All(static face => face != null))
            ChangeMode(Mode.Waiting);
    }

    public void ChangeMode(Mode mode)
    {
        foreach (var (index, face) in Faces.Index())
            if (face != null)
                face.Active = index == (int)mode;
    }
}

/// <summary>The area in front of a screen: walking into it plays that screen.</summary>
public sealed class WorldLiteVideoTriggerEvent : WorldTriggersEventBase
{
    [Authored]
    private readonly int _screenId = 1;

    public WorldLiteVideoOwner? VideoOwner { get; set; }

    public override void OnEnteredMainPlayer(WorldPlayer mainPlayer)
    {
        if (VideoOwner != null)
            VideoOwner.OnEnteredMainPlayer(mainPlayer, _screenId);
    }

    public override void OnExitedMainPlayer(WorldPlayer mainPlayer)
    {
        if (VideoOwner != null && mainPlayer != null)
            VideoOwner.OnExitedMainPlayer(mainPlayer, _screenId);
    }
}
