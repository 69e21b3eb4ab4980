namespace Tesmira.Desktop;

/// <summary>Records the sound while the view records the video, joins both in the album, and shows the movie.</summary>
internal sealed class MovieRecorder : HostHandler
{
    /// <summary>A file that was written more recently may still be growing: the encoder goes on for a moment, and the user may have a second program.</summary>
    private static readonly TimeSpan IdleTime = TimeSpan.FromSeconds(5);

    private readonly CancellationTokenSource _quitting = new();
    private SoundTrack? _recording;
    private float[] _sound = [];

    /// <summary>From the end of a recording until the movie is in the album.</summary>
    private IDisposable? _saving;

    public override void Install()
    {
        On("AudioRecorder", "RequestStart", _ => StartRecording());
        On("AudioRecorder", "RequestStop", _ => StopRecording());
        On("ShortsCamera", "RequestAbort", _ => Abort());
        On("ShortsCamera", "NotifyCompleted", viewEvent => JoinAndShowAsync(viewEvent.Text("videoPath")));
        MovieWriter.Failed.Subscribe(static reason => Host.ShowNotice(Localizer.GetString(Label.HostMovieFailed), reason)).AddTo(this);
        App.Lifecycle.Quitting.Subscribe(_ => _quitting.Cancel()).AddTo(this);
        if (Directory.Exists(MovieCaptureService.CacheFolder))
            foreach (var movie in Directory.GetFiles(MovieCaptureService.CacheFolder))
                SaveCutOffAsync(movie).Forget();
    }

    protected override void OnDestroy() => _recording?.Dispose();

    private void StartRecording()
    {
        _recording?.Dispose();
        var isMuted = Host.Get<HostMicrophone>().IsMuted;
        _recording = new SoundTrack(Host.Settings.MayListen ? Microphone.Open(out _) : null, () => isMuted.CurrentValue);
    }

    /// <summary>Only the sound is complete here; the view is still writing the video.</summary>
    private void StopRecording()
    {
        _sound = _recording?.Finish() ?? [];
        _saving ??= App.UnsavedWork.HoldSaving();
    }

    private void Abort()
    {
        _recording?.Dispose();
        _recording = null;
        EndSaving();
    }

    private void EndSaving()
    {
        _saving?.Dispose();
        _saving = null;
    }

    /// <summary>Saves a movie that an earlier run left behind, because it was killed or the disk was full. The sound is lost.</summary>
    private async Task SaveCutOffAsync(string movie)
    {
        await App.Frame.Until(() => DateTime.UtcNow - File.GetLastWriteTimeUtc(movie) > IdleTime, Lifetime);
        if (!File.Exists(movie))
            return;
        if (!await Ffmpeg.CanReadAsync(movie))
        {
            SetAside(movie);
            return;
        }
        if (await Album.TrySaveAsync(SaveAsync(movie, sound: [])) is not { } file)
            return;
        // The earlier run may have left a live on air, too. Home first asks what becomes of that.
        var live = MainInstaller.View.Resolve<LiveService>();
        await App.Frame.Until(() => !live.ShouldCheckPendingLive && !live.IsOnAir, Lifetime);
        await Host.Get<PicturePreview>().ShowMovieAsync(file, comesByItself: true);
    }

    /// <summary>Keeps the file where the next start doesn't look.</summary>
    private static void SetAside(string movie)
    {
        var folder = Directory.CreateDirectory(Path.Combine(MovieCaptureService.CacheFolder, "Unreadable")).FullName;
        var kept = Path.Combine(folder, Album.Dated(Label.StreamingCameraVideo) + Path.GetExtension(movie));
        File.Move(movie, kept, overwrite: true);
        Host.ShowNotice(Localizer.GetString(Label.HostMovieUnreadable), kept);
    }

    private async Task JoinAndShowAsync(string silentMovie)
    {
        var sound = _sound;
        _sound = [];
        _recording = null;
        string? file;
        try
        {
            file = await Album.TrySaveAsync(SaveAsync(silentMovie, sound));
        }
        finally
        {
            EndSaving();
        }
        if (file is not null)
            await Host.Get<PicturePreview>().ShowMovieAsync(file);
        await App.Frame.Next(Lifetime);
        Host.SendToView("ShortsCamera", "NotifyClosedPreview");
    }

    /// <summary>Puts the movie into the album. If that fails, for example because the disk is full, the next start tries again.</summary>
    private async Task<string> SaveAsync(string movie, float[] sound)
    {
        var file = await Album.OfUser.SaveAsync(
            Album.Dated(Label.StreamingCameraVideo),
            Path.GetExtension(movie),
            draft => SoundTrack.JoinAsync(movie, sound, draft, _quitting.Token)
        );
        File.Delete(movie);
        return file;
    }
}
