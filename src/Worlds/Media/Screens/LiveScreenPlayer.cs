using System.Globalization;

namespace Tesmira.Worlds;

/// <summary>A screen that plays videos by a timetable. All devices choose the current video by the sender's clock.</summary>
public sealed class LiveScreenPlayer : WorldSyncMonoBehaviour
{
    private const float ErrorCoverDelaySeconds = 15;
    private const float RecordDriftSeconds = 2;

    [Authored]
    private readonly float _timeTableCheckInterval = 10;

    /// <summary>The timetable's URL. It and the URLs of the videos may contain the tags of <see cref="WorldPathUtil"/>.</summary>
    [Authored]
    private readonly string _liveInfoURL = "";

    [Authored]
    private readonly MediaPlayer _mediaPlayer;

    [Authored]
    private readonly Texture? _coverErrorImage;

    [Inject]
    private readonly WorldSettingsPoller _poller;

    [Inject]
    private readonly WorldSettings _worldSettings;

    [Inject]
    private readonly WorldPathUtil _pathUtil;

    [Inject]
    private readonly WorldGameContextHolder _contextHolder;

    /// <summary>A negative time means that the sender hasn't sent one yet.</summary>
    private Dunmere.SyncMediaDataMessage _syncMediaData = new() { SeekTime = -1 };
    private double _syncedAt;
    private ProgramInfo[] _timeTable = [];
    private bool _isProgressSyncMedia;

    public enum Mode
    {
        Live,

        /// <summary>A clip in a loop.</summary>
        Cm,

        /// <summary>A recording whose position follows the clock.</summary>
        Record,
    }

    /// <summary>Never dirty: its data is only sent by the periodic resend.</summary>
    public override bool IsDirty => false;

    protected override string SyncTypeTag => SyncInstanceTag;

    public override void OnInitialized(byte[]? latestData)
    {
        _worldSettings.MediaVolume.Subscribe(volume => _mediaPlayer.Volume = volume).AddTo(this);
        Observable.Interval(TimeSpan.FromSeconds(_timeTableCheckInterval)).Subscribe(_ => CheckTimeTableAsync().Forget()).AddTo(this);
        Observable
            .Timer(TimeSpan.FromSeconds(ErrorCoverDelaySeconds))
            .Merge(_mediaPlayer.Events.Where(static happened => happened == MediaEvent.Error).AsUnitObservable())
            .Subscribe(_ => Owner.Require<MediaOutput>().DefaultTexture = _coverErrorImage)
            .AddTo(this);
        App.Lifecycle.Suspended.Where(isSuspended => !isSuspended && _mediaPlayer.Address != "")
            .Subscribe(_ => _mediaPlayer.Open(_mediaPlayer.Address, play: true))
            .AddTo(this);
    }

    public override byte[] GetData()
    {
        _syncMediaData.UtcTime = DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
        _syncedAt = App.Time.Real;
        // A negative time makes the others use the clock, for example when the next video has just started.
        var isOnTime = _mediaPlayer.IsPlaying && _mediaPlayer.Address == Choose(_timeTable, _syncMediaData.UtcTime)?.Url;
        _syncMediaData.SeekTime = isOnTime ? _mediaPlayer.Time : -1;
        return _syncMediaData.ToByteArray();
    }

    public override void SetData(byte[] data)
    {
        _syncMediaData = Dunmere.SyncMediaDataMessage.Parser.ParseFrom(data);
        _syncedAt = App.Time.Real;
        SyncMediaAsync().Forget();
    }

    public override void ClearIsDirty() { }

    /// <summary>Returns the last video whose time span contains this moment. One without a start fills the gaps.</summary>
    internal static ProgramInfo? Choose(IEnumerable<ProgramInfo> timeTable, long utcTime) =>
        timeTable.Aggregate(
            (ProgramInfo?)null,
            (chosen, program) =>
                (string.IsNullOrEmpty(chosen?.Url) && program.Start == 0) || (program.Start < utcTime && utcTime < program.End) ? program : chosen
        );

    private static long MillisecondsOf(string? text) =>
        DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, out var time) ? time.ToUnixTimeMilliseconds() : 0;

    private string Translate(string? url) => _pathUtil.TranslateUrlTag(url ?? "", _contextHolder.GameContext.LiveGame.ServiceName);

    private async Task CheckTimeTableAsync()
    {
        if (
            !WebAddress.TryRead(Translate(_liveInfoURL), out var address)
            || await _poller.FetchAsync<TimeTableResponse>(address.AbsoluteUri, Lifetime) is not { Programs: { } programs }
        )
            return;
        _timeTable =
        [
            .. programs
                .OfType<ProgramInfoResponse>()
                .Select(row => new ProgramInfo(MillisecondsOf(row.StartTime), MillisecondsOf(row.EndTime), Translate(row.Url), row.Mode)),
        ];
        // What has failed is tried again with each check.
        if (_mediaPlayer.Error is not null && !_isProgressSyncMedia)
            _mediaPlayer.Close();
        await SyncMediaAsync();
    }

    private async Task SyncMediaAsync()
    {
        if (_isProgressSyncMedia)
            return;
        if (Choose(_timeTable, _syncMediaData.UtcTime) is not { Url: not "" } program)
        {
            _mediaPlayer.Close();
            return;
        }
        if (_mediaPlayer.Address != program.Url)
            _mediaPlayer.Open(program.Url, play: true);
        _mediaPlayer.Loop = program.Mode == Mode.Cm;
        _isProgressSyncMedia = true;
        var isReady = await _mediaPlayer.WaitUntilReadyAsync(Lifetime);
        _isProgressSyncMedia = false;
        if (!isReady && _mediaPlayer.Error is null)
            _mediaPlayer.Close();
        if (!isReady || program.Mode != Mode.Record)
            return;
        var position = IsSender || _syncMediaData.SeekTime < 0 ? (_syncMediaData.UtcTime - program.Start) * 0.001f : _syncMediaData.SeekTime;
        position += (float)(App.Time.Real - _syncedAt); // it has played on since the message
        if (MathF.Abs(_mediaPlayer.Time - position) > RecordDriftSeconds)
            _mediaPlayer.Seek(position);
    }

    public sealed record TimeTableResponse(ProgramInfoResponse?[]? Programs = null);

    public sealed record ProgramInfoResponse(string? StartTime = null, string? EndTime = null, string? Url = null, Mode Mode = Mode.Live);

    /// <summary>Times are milliseconds since the Unix epoch; 0 where the text was absent or unreadable.</summary>
    internal sealed record ProgramInfo(long Start, long End, string Url, Mode Mode);
}
