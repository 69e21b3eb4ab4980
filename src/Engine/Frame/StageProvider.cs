namespace Engine;

/// <summary>Lets observables use a stage of the frame as their clock: work items run whenever the stage does, in order of registration.</summary>
internal sealed class StageProvider(Time time, Log log) : FrameProvider
{
    private readonly List<IFrameRunnerWorkItem> _items = [];

    /// <summary>The frame's number, so that "next frame" never means this one.</summary>
    public override long GetFrameCount() => time.FrameCount;

    public override void Register(IFrameRunnerWorkItem callback) => _items.Add(callback);

    public void Run()
    {
        var count = _items.Count;
        var kept = 0;
        for (var i = 0; i < count; i++)
            if (Continues(_items[i]))
                _items[kept++] = _items[i];
        _items.RemoveRange(kept, count - kept);
    }

    private bool Continues(IFrameRunnerWorkItem item)
    {
        try
        {
            return item.MoveNext(time.FrameCount);
        }
        catch (Exception error)
        {
            log.Error(error);
            return false;
        }
    }
}
