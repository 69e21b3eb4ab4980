namespace Tesmira.Worlds;

/// <summary>A media screen. The sender shares its position, and everybody who watches the same screen keeps to it.</summary>
public sealed class WorldScreenPlayer : WorldSyncMonoBehaviour
{
    /// <summary>Sent instead of a position while the sender's film isn't playing. Receivers don't seek to it.</summary>
    private const float NoTime = -1;

    /// <summary>Its object has a <see cref="MediaOutput"/> too.</summary>
    [Authored]
    private readonly MediaPlayer _mediaPlayer;

    [Authored]
    private readonly SceneObject? _cover;

    [Authored]
    private readonly Texture? _coverDefaultImage;

    [Authored]
    private readonly Texture? _coverErrorImage;

    [Inject]
    private readonly WorldApplicationPauseObserver _pauseObserver;

    [Inject]
    private readonly WorldScreenManager _manager;

    private Dunmere.SyncMediaDataMessage _syncMediaData = new() { SeekTime = NoTime };
    private WorldMediaSetting? _mediaSetting;
    private bool _isDirty;
    private bool _isSetup;
    private bool _isOpening;

    [Authored]
    public int ScreenId { get; private set; }

    /// <summary>Null for a screen that the settings file does not name.</summary>
    public WorldScreenSetting? ScreenSetting { get; private set; }

    public bool IsPaused => _mediaPlayer.IsPaused;
    public override bool IsDirty => _isDirty;
    protected override string SyncTypeTag => SyncInstanceTag;

    public void Setup(WorldScreenSetting screenSetting, WorldMediaSetting mediaSetting)
    {
        if (ScreenSetting is not null)
            return;
        ScreenSetting = screenSetting;
        if (_cover != null)
            _cover.Active = screenSetting.UseCoverOnPause;
        if (IsSender && screenSetting.SyncOwnerIntervalFrame > 0)
            Observable
                .IntervalFrame(screenSetting.SyncOwnerIntervalFrame)
                .Where(_ => _mediaPlayer.IsPlaying)
                .Subscribe(_ =>
                {
                    _syncMediaData.SeekTime = _mediaPlayer.Time;
                    _isDirty = true;
                })
                .AddTo(this);
        _pauseObserver.IsPaused.Where(static isPaused => !isPaused).Subscribe(_ => CatchUp()).AddTo(this);
        OpenAsync(mediaSetting).Forget();
    }

    /// <summary>
    /// Returns false if the media is the same or has no URL, and while another one is opening. One that has failed is opened again: otherwise a
    /// single lost response would leave the screen dark for good.
    /// </summary>
    public bool ChangeMediaSetting(WorldMediaSetting mediaSetting)
    {
        if (_isOpening || _mediaSetting is null || string.IsNullOrWhiteSpace(mediaSetting.Url))
            return false;
        if (_mediaPlayer.IsReady && !mediaSetting.Replaces(_mediaSetting))
            return false;
        ScreenSetting = ScreenSetting! with { MediaId = mediaSetting.MediaId };
        OpenAsync(mediaSetting).Forget();
        return true;
    }

    public void Play()
    {
        if (!_isSetup)
            return;
        ShowCover(false);
        _mediaPlayer.Play();
        if (_mediaSetting!.IsLive)
            CatchUp();
    }

    public void Pause()
    {
        _mediaPlayer.Pause();
        ShowCover(true);
        ClearSharedTime();
    }

    public void Stop()
    {
        _mediaPlayer.Stop();
        ShowCover(true);
    }

    public float GetCurrentTime() => _mediaPlayer.Time;

    public float GetAudioVolume() => _mediaPlayer.Volume;

    public void SetAudioVolume(float volume) => _mediaPlayer.Volume = volume;

    public void SetAudioMute(bool muted) => _mediaPlayer.Muted = muted;

    public override byte[] GetData() => _syncMediaData.ToByteArray();

    public override void SetData(byte[] data)
    {
        _syncMediaData = Dunmere.SyncMediaDataMessage.Parser.ParseFrom(data);
        if (_mediaSetting is { IsLive: false })
            CatchUp();
    }

    public override void ClearIsDirty() => _isDirty = false;

    protected override void OnCreate()
    {
        base.OnCreate();
        _manager.Register(this);
        SetPlaceholder(_coverDefaultImage);
        _mediaPlayer
            .Events.Where(static mediaEvent => mediaEvent == MediaEvent.Error)
            .Subscribe(_ =>
            {
                SetPlaceholder(_coverErrorImage);
                ClearSharedTime();
            })
            .AddTo(this);
    }

    protected override void OnDestroy() => _manager.Unregister(this);

    /// <summary>Completes even if the media fails or never responds, so that a later change can repair the screen.</summary>
    private async Task OpenAsync(WorldMediaSetting media)
    {
        var isChange = _mediaSetting is not null;
        _mediaSetting = media;
        _isOpening = true;
        _mediaPlayer.Loop = media.Loop;
        SetPlaceholder(_coverDefaultImage);
        _mediaPlayer.Open(media.Url ?? "");
        var isReady = await _mediaPlayer.WaitUntilReadyAsync(Lifetime);
        _isOpening = false;
        _isSetup = _isSetup || isReady;
        if (!isReady)
        {
            _mediaPlayer.Close();
            SetPlaceholder(_coverErrorImage);
        }
        else if (isChange)
        {
            if (IsSender)
                _syncMediaData.SeekTime = 0;
            _manager.OnChangedPlayerReadyToPlay(this);
        }
        else
            _manager.OnPlayerReadyToPlay(this);
    }

    /// <summary>A stream goes to its live edge, and a video that plays here to the shared position.</summary>
    private void CatchUp()
    {
        if (!_isSetup || _isOpening)
            return;
        var shared = _syncMediaData.SeekTime;
        if (_mediaSetting!.IsLive)
            _mediaPlayer.SeekToLiveEdge();
        else if (!IsSender && !_mediaPlayer.IsPaused && _mediaPlayer.CanSeekTo(shared))
        {
            _mediaPlayer.Approach(shared);
            if (_mediaPlayer.DistanceTo(shared) > ScreenSetting!.SyncSeekThresholdSec)
                _mediaPlayer.Seek(shared);
        }
    }

    /// <summary>Withdraws the shared position: otherwise the others would jump back to it again and again.</summary>
    private void ClearSharedTime()
    {
        if (!IsSender)
            return;
        _syncMediaData.SeekTime = NoTime;
        _isDirty = true;
    }

    private void ShowCover(bool isShown)
    {
        if (_cover != null && ScreenSetting is { UseCoverOnPause: true })
            _cover.Active = isShown;
    }

    private void SetPlaceholder(Texture? image) => _mediaPlayer.Owner.Require<MediaOutput>().DefaultTexture = image;
}
