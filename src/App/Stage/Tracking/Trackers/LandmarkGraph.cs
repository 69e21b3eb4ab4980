using Tesmira.Landmarks;

namespace Tesmira.Features;

/// <summary>
/// Runs the landmark models on a worker thread, on one mirrored camera frame at a time. The models are loaded with the first frame. Frames go
/// nowhere else: only landmarks come back.
/// </summary>
public sealed class LandmarkGraph(bool withBody) : IDisposable
{
    private readonly CameraFrame _frame = new();
    private Landmarker? _landmarker;
    private Task<LandmarkResult?>? _work;
    private CameraFeed? _workFeed;
    private bool _isBroken;

    public static string ModelFolder => Path.Combine(AppSetup.ContentFolder, ModelPackage.FolderName);

    /// <summary>Starts the models on the camera's newest frame, unless the last result has not been taken yet.</summary>
    public void Send(CameraFeed feed)
    {
        if (_work is null && !_isBroken)
            Begin(feed);
    }

    /// <summary>
    /// Returns each result once, and null while there is none. A result from another feed is dropped: whoever it shows may have left since.
    /// A failure of the models is thrown once, and later frames are ignored.
    /// </summary>
    public LandmarkResult? Take(CameraFeed feed)
    {
        if (_work is not { IsCompleted: true } done)
            return null;
        _work = null;
        _isBroken = done.IsFaulted;
        var landmarks = done.GetAwaiter().GetResult();
        return _workFeed == feed ? landmarks : null;
    }

    /// <summary>Returns at once. The thread is a foreground one: a process must not end in the middle of a model.</summary>
    public void Dispose()
    {
        var work = _work ?? Task.CompletedTask;
        _work = null;
        // Keeps Send from beginning anything more.
        _isBroken = true;
        new Thread(() =>
        {
            Task.WaitAny(work);
            _landmarker?.Dispose();
        }).Start();
    }

    private void Begin(CameraFeed feed)
    {
        _workFeed = feed;
        _work = Task.Run(() =>
        {
            _landmarker ??= new Landmarker(ModelFolder, withBody);
            return feed.TryCopyNewest(_frame) ? _landmarker.Find(new Picture(_frame.Pixels, _frame.Width, _frame.Height, Mirrored: true)) : null;
        });
    }
}
