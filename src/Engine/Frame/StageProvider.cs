namespace Engine;

/// <summary>A stage as the stream library's clock: its work items run at every occurrence, in the order of registration.</summary>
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
