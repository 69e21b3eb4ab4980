namespace Engine;

/// <summary>A camera of the machine, or a video that stands in for one.</summary>
/// <param name="FacesUser">Also true if the system does not know, as with most webcams.</param>
/// <param name="MaxWidth">Of the widest image that it offers.</param>
public sealed record CameraDevice(string Name, bool FacesUser, int MaxWidth = 0)
{
    internal string? VideoFile { get; init; }
}

/// <summary>Lists and opens cameras. Asking the user for permission is the caller's duty.</summary>
public sealed class CameraDevices : IDisposable
{
    private readonly List<CameraFeed> _feeds = [];
    private readonly Subject<string> _failed = new();
    private bool? _hasDriver;

    /// <summary>A video that plays, again and again, in place of the machine's cameras. It needs ffmpeg.</summary>
    public string? VideoFile { get; set; }

    /// <summary>The cameras that are plugged in now. A program without a window has none: nobody would see that it films.</summary>
    public IReadOnlyList<CameraDevice> All
    {
        get
        {
            if (VideoFile is { } file)
                return [new CameraDevice(Path.GetFileName(file), FacesUser: true) { VideoFile = file }];
            _hasDriver ??= !AppHost.Current.Options.Offscreen && SdlCamera.StartDriver();
            return _hasDriver.Value ? [.. SdlCamera.List().Select(camera => camera.Device)] : [];
        }
    }

    /// <summary>Whether any camera is open, or still closing.</summary>
    public bool IsInUse => _feeds.Exists(feed => !feed.IsClosed);

    /// <summary>Emits why an open camera delivers no frames, once until it has delivered some again.</summary>
    public Observable<string> Failed => _failed;

    /// <summary>Returns at once; frames come when the camera has started, in the size nearest to the requested one.</summary>
    public CameraFeed Open(CameraDevice device, int width, int height, int frameRate)
    {
        _feeds.RemoveAll(feed => feed.IsClosed);
        var feed = new CameraFeed(
            () => device.VideoFile is { } file ? new VideoCamera(file, width, height, frameRate) : new SdlCamera(device, width, height, frameRate),
            closing: _feeds.FindAll(feed => feed.IsDisposed),
            reason => App.Frame.Post(() => Fail($"The camera \"{device.Name}\" gives no pictures: {reason}"))
        );
        _feeds.Add(feed);
        return feed;
    }

    /// <summary>Plays a video again and again, without its sound, at most in this size.</summary>
    public CameraFeed OpenVideo(string file, int width, int height, int frameRate) =>
        Open(new CameraDevice(Path.GetFileName(file), FacesUser: false) { VideoFile = file }, width, height, frameRate);

    public void Dispose()
    {
        _feeds.ForEach(feed => feed.Dispose());
        _feeds.ForEach(feed => feed.WaitUntilClosed());
        if (_hasDriver == true)
            SdlCamera.StopDriver();
    }

    private void Fail(string message)
    {
        App.Log.Warning(message);
        _failed.OnNext(message);
    }
}
