namespace Tesmira.Features;

/// <summary>
/// Keeps the last picture of the old scene in view until the next one is complete: between two games, on the way into a world or out of a game that
/// has brought avatars of its own, and when a live begins in a game. It names the game that follows. After all other games people stay in view.
/// </summary>
public sealed class StageCurtain : Component
{
    /// <summary>How long nothing may change before the curtain rises.</summary>
    private const float RestSeconds = 0.3f;

    /// <summary>It rises after this time in any case: a look or a game may never load.</summary>
    private const float MaxSeconds = 12;

    /// <summary>As short as a fade can be: meanwhile everybody is seen twice, in the old scene and in the new one.</summary>
    private const float FadeSeconds = 0.15f;

    [Authored]
    private readonly CanvasGroup _curtain;

    [Authored]
    private readonly TextureImage _oldScene;

    [Authored]
    private readonly TextureImage _blurredScene;

    [Authored]
    private readonly TextGraphic _nextGame;

    [Inject]
    private readonly AvatarManagerService _avatarManagerService;

    [Inject]
    private readonly CollabHelperService _collabHelperService;

    [Inject]
    private readonly MainCameraService _mainCameraService;

    [Inject]
    private readonly LiveService _liveService;

    [Inject]
    private readonly MultiGameService _multiGameService;

    [Inject]
    private readonly RoomService _roomService;

    [Inject]
    private readonly LiveGameSelection _games;

    [Inject]
    private readonly LoadingCover _loadingCover;

    private readonly SerialDisposable _waiting = new();
    private RenderTarget? _picture;
    private List<AvatarModerator> _avatars = [];
    private CancellationTokenSource? _rise;

    /// <summary>Whether the scene behind it may still be incomplete.</summary>
    public bool IsDown => _curtain.Owner.Active;

    private bool IsStageChanging =>
        _collabHelperService.CollabHelper is { IsSettled: false }
        || _avatars.Concat(_avatarManagerService.GetAvatars()).Any(static avatar => avatar.IsLoading.CurrentValue)
        || IsWorldEmpty
        || IsGameLoading;

    /// <summary>Whether nobody's device has sent yet where they are in the world.</summary>
    private bool IsWorldEmpty =>
        _avatarManagerService.DisableDefaultAvatarSystem.CurrentValue
        && !_avatarManagerService.GetAvatars().Any(static avatar => avatar.Owner.ActiveInScene);

    private bool IsGameLoading =>
        _games.IsSelecting
        || _liveService.AutoStartLiveGame is not null
        // The live's window starts its game.
        || (_liveService.PlayingLiveGameId > 0 && App.Scene.Get<LiveView>() == null)
        || _multiGameService is { LiveGame: not null, MultiGameManager: not { HasStage: true } };

    protected override void OnStart()
    {
        _avatars = [.. Owner.GetAllBelow<AvatarModerator>(inactiveToo: true)];
        // The owner has chosen the game before the live or returns to one, and viewers find one running.
        var entering = _liveService
            .IsOnAirObservable.DistinctUntilChanged()
            .Where(isOnAir => isOnAir && (_liveService.AutoStartLiveGame is not null || _liveService.PlayingLiveGameId > 0))
            .AsUnitObservable()
            .Merge(_liveService.PlayingLiveGame.Pairwise().Where(IsFound).AsUnitObservable());
        _mainCameraService
            .OnSceneChanging.Merge(entering)
            .Where(_ => _liveService.IsOnAir && _curtain.Alpha < 1)
            .Subscribe(_ => KeepPicture())
            .AddTo(this);
        _avatarManagerService
            .DisableDefaultAvatarSystem.Skip(1)
            .Merge(_collabHelperService.IsActive.Skip(1).Where(static isBack => isBack))
            .AsUnitObservable()
            .Merge(entering)
            // The owner's device has the servers end a game before it asks for the next one. All others may learn of both at once.
            .Merge(_multiGameService.OnQuit.Where(quit => _games.IsSelecting || _liveService.HasReplaced(quit)).AsUnitObservable())
            .Subscribe(_ => Fall())
            .AddTo(this);
    }

    /// <summary>After the end of a party game, for example, no curtain falls, and nobody needs the picture.</summary>
    protected override void OnLate()
    {
        if (_picture != null && !_curtain.Owner.Active)
            ReturnPicture();
    }

    protected override void OnDestroy()
    {
        CancellationTokenSourceHelper.SafeRelease(ref _rise);
        _waiting.Dispose();
        ReturnPicture();
    }

    private bool IsFound((LiveGame? Previous, LiveGame? Current) games) =>
        !_games.IsOwner && games.Previous is null && !LiveGame.IsEmpty(games.Current);

    private void KeepPicture()
    {
        ReturnPicture();
        if (_mainCameraService.GetMainCamera() is not { } camera)
            return;
        _picture = RenderTarget.Borrow(App.Screen.Width, App.Screen.Height, depthBits: 24);
        App.Graphics.Draw(camera, _picture, withCanvases: true);
        _oldScene.Texture = _picture;
        _blurredScene.Texture = _blurredScene.Owner.Require<BlurImageComponent>().Blur(_picture);
        // The window's size may change before the curtain rises.
        _oldScene.Owner.Require<KeepAspect>().Ratio = (float)_picture.Width / _picture.Height;
    }

    private void ReturnPicture()
    {
        _oldScene.Texture = null;
        if (_picture != null)
            _picture.Return();
        _picture = null;
        if (_blurredScene.Texture != null)
            _blurredScene.Texture.Destroy();
        _blurredScene.Texture = null;
    }

    /// <summary>
    /// Falls at once, since the stage is still empty, and rises again at once if the live ends with it. Only lives have a curtain. The way into the room
    /// has a splash instead.
    /// </summary>
    private void Fall()
    {
        if (!_liveService.IsOnAir || _roomService.ShouldShowSplash.CurrentValue)
            return;
        _curtain.KillTweens();
        _curtain.Alpha = 1;
        _curtain.Owner.Active = true;
        _waiting.Disposable = _loadingCover.Hold(takesTouches: false);
        RiseAsync(CancellationTokenSourceHelper.Recreate(ref _rise)).Forget();
    }

    private async Task RiseAsync(CancellationToken cancel)
    {
        var latest = App.Time.Now + MaxSeconds;
        var restsSince = App.Time.Now;
        var mustKnowNextAt = App.Time.Now + LiveService.TimeBetweenGames.TotalSeconds;
        await App.Frame.Until(
            () =>
            {
                _nextGame.Text = (_games.Selected ?? _multiGameService.LiveGame)?.Name ?? "";
                if (IsStageChanging || (!_games.IsOwner && _multiGameService.LiveGame is null && App.Time.Now < mustKnowNextAt))
                    restsSince = App.Time.Now;
                return App.Time.Now >= Math.Min(latest, restsSince + RestSeconds)
                    || !_liveService.IsOnAir
                    || _roomService.ShouldShowSplash.CurrentValue;
            },
            cancel
        );
        _waiting.Disposable = null;
        await _curtain.FadeTo(0, FadeSeconds).Finished(cancel);
        _curtain.Owner.Active = false;
    }
}
