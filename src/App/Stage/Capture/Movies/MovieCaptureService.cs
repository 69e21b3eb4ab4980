namespace Tesmira.Features;

public enum CaptureState
{
    None,
    Capturing,
    WaitFileWriting,
}

/// <summary>Where a movie is written: the user's videos, the app's data, or its cache.</summary>
public enum OutputPath
{
    Photo,
    Persistent,
    Cache,
}

/// <param name="Ratio">The part of the requested length that has been recorded.</param>
public readonly record struct CaptureProgress(float Ratio, float Seconds);

/// <summary>Records the screen without its buttons while the host records the sound, and hands the host the file. One movie at a time.</summary>
public sealed class MovieCaptureService(ScreenshotService screenshotService, IMovieAudioMixer audioMixer, IConfiguration configuration) : IDisposable
{
    public const float DefaultCaptureSeconds = 15;

    private const float WriteTimeoutSeconds = 10;
    private const int MaxPixels = 720 * 1280;

    private readonly ReactiveProperty<CaptureState> _state = new();
    private readonly ReactiveProperty<CaptureProgress> _progress = new();
    private readonly ReactiveProperty<bool> _isAborted = new();
    private Recording? _recording;

    public ReadOnlyReactiveProperty<CaptureState> CurrentCaptureState => _state;

    /// <summary>True also while the file is being finished.</summary>
    public ReadOnlyReactiveProperty<bool> IsCapturing =>
        field ??= _state.Select(static state => state != CaptureState.None).ToReadOnlyReactiveProperty();

    public ReadOnlyReactiveProperty<CaptureProgress> CurrentCaptureProgress => _progress;
    public ReadOnlyReactiveProperty<bool> IsAborted => _isAborted;

    /// <summary>Where <see cref="OutputPath.Cache"/> is. The host removes a movie from there when it has saved it.</summary>
    public static string CacheFolder => Path.Combine(AppHost.Current.DataFolder, "cache", "Captures");

    /// <summary>Starts a recording, which stops by itself after the given time.</summary>
    public void StartCaptureMovie(OutputPath output, float captureSeconds = DefaultCaptureSeconds, AdditionalMovieCaptureOption? option = null)
    {
        if (captureSeconds <= 0 || _state.Value != CaptureState.None)
            return;
        option ??= new AdditionalMovieCaptureOption();
        if (option.EnableTransparent)
            foreach (var camera in screenshotService.GetCameraList().Append(App.Scene.MainCamera))
                if (camera != null)
                    camera.Background = camera.Background with { A = 0 };
        var size = SizeOf(option);
        // Codecs store one colour for two by two pixels, so they need even sizes.
        var capture = new ScreenCapture((int)size.X & ~1, (int)size.Y & ~1, ScreenshotService.ScreenshotCullingMaskSettings.Mask);
        try
        {
            _recording = new Recording(capture, new MovieWriter(capture, FileOf(output) + option.Codec.Extension, option.Codec), captureSeconds);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            capture.Dispose();
            MovieWriter.Failed.OnNext(error.Message);
            return;
        }
        Log($"Recording {_recording.Writer.File}");
        _isAborted.Value = false;
        _state.Value = CaptureState.Capturing;
        RecordAsync(_recording).Forget();
    }

    public void StopCaptureMovie()
    {
        if (_state.Value != CaptureState.Capturing)
            return;
        var recording = _recording!;
        if (recording.Start is null)
        {
            End();
            return;
        }
        recording.Capture.Dispose();
        _state.Value = CaptureState.WaitFileWriting;
        audioMixer.StopRecord();
        FinishAsync(recording).Forget();
    }

    /// <summary>Stops and discards the movie.</summary>
    public void AbortCaptureMovie()
    {
        if (_state.Value == CaptureState.None || _isAborted.Value)
            return;
        _isAborted.Value = true;
        audioMixer.AbortRecord();
        End();
    }

    public void Dispose() => _recording?.Dispose();

    private static Vector2 SizeOf(AdditionalMovieCaptureOption option)
    {
        var screen = new Vector2(App.Screen.Width, App.Screen.Height);
        return option.CustomResolution.X > 0 ? option.CustomResolution : screen * MathF.Min(1, MathF.Sqrt(MaxPixels / (screen.X * screen.Y)));
    }

    /// <summary>Only among the user's own videos does each movie get its own file. In the other folders it replaces the last one.</summary>
    private static string FileOf(OutputPath output) =>
        output switch
        {
            OutputPath.Persistent => Path.Combine(AppHost.Current.DataFolder, "Captures", "MovieCapture"),
            OutputPath.Cache => Path.Combine(CacheFolder, "MovieCapture"),
            _ => Path.Combine(
                Environment.GetFolderPath(Environment.SpecialFolder.MyVideos, Environment.SpecialFolderOption.DoNotVerify),
                "Captures",
                FormattableString.Invariant($"MovieCapture_{DateTime.Now:yyyy-MM-dd_HH-mm-ss-fff}")
            ),
        };

    private async Task RecordAsync(Recording recording)
    {
        var timer = new MovieEncodeTimer();
        while (true)
        {
            await App.Frame.Next(Stage.EndOfFrame, recording.Ended);
            if (_state.Value != CaptureState.Capturing)
                return;
            if (recording.Start is null)
            {
                // The movie's time begins with the sound recording, because the first frame and the microphone can take a while.
                recording.Writer.Add(0);
                audioMixer.StartRecord();
                recording.Start = App.Time.Real;
            }
            var seconds = recording.Seconds;
            var shown = timer.Advance(seconds, recording.Writer.EncodedSeconds);
            _progress.Value = new CaptureProgress(shown / recording.Length, shown);
            if (seconds >= recording.Length || recording.Writer.HasEnded)
            {
                StopCaptureMovie();
                return;
            }
            recording.Writer.Add(seconds);
        }
    }

    private async Task FinishAsync(Recording recording)
    {
        try
        {
            var writer = recording.Writer;
            var written = writer.FinishAsync(recording.Seconds, recording.Ended);
            var encoded = writer.EncodedFrames;
            // A slow machine may take longer, as long as it keeps writing.
            while (!await written.Within(WriteTimeoutSeconds, recording.Ended))
            {
                if (encoded == writer.EncodedFrames)
                    throw new IOException($"It was not written within {WriteTimeoutSeconds} seconds.");
                encoded = writer.EncodedFrames;
            }
            await written;
        }
        catch (IOException error)
        {
            AbortCaptureMovie();
            MovieWriter.Failed.OnNext(error.Message);
            return;
        }
        Log($"Recorded {recording.Writer.File}");
        audioMixer.NotifyMoviePath(recording.Writer.File);
        End();
    }

    private void End()
    {
        _recording?.Dispose();
        _recording = null;
        _progress.Value = default;
        _state.Value = CaptureState.None;
    }

    private void Log(string message)
    {
        if (configuration.Env == DeploymentTarget.Development)
            App.Log.Info(message);
    }

    private sealed class Recording(ScreenCapture capture, MovieWriter writer, float length) : IDisposable
    {
        private readonly CancellationTokenSource _end = new();

        public ScreenCapture Capture => capture;
        public MovieWriter Writer => writer;
        public float Length => length;
        public CancellationToken Ended => _end.Token;

        /// <summary>When the sound recording began, right after the first frame.</summary>
        public double? Start { get; set; }

        public double Seconds => Math.Min(length, App.Time.Real - Start.GetValueOrDefault());

        public void Dispose()
        {
            _end.Cancel();
            capture.Dispose();
            writer.Dispose();
        }
    }
}
