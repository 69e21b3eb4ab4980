namespace Engine;

/// <summary>What waits for one stage, first in, first out.</summary>
internal sealed class StageWaits(Log log)
{
    private readonly List<IStageWait> _waits = [];

    public void Add(IStageWait wait) => _waits.Add(wait);

    /// <summary>Resumes what is due. What is added meanwhile waits for the next occurrence.</summary>
    public void Run()
    {
        var count = _waits.Count;
        var kept = 0;
        for (var i = 0; i < count; i++)
            if (!Resume(_waits[i]))
                _waits[kept++] = _waits[i];
        _waits.RemoveRange(kept, count - kept);
    }

    /// <summary>Ends all waits as cancelled, so that the awaiting code can release what it holds.</summary>
    public void CancelAll()
    {
        IStageWait[] left = [.. _waits];
        _waits.Clear();
        foreach (var wait in left)
            wait.Cancel();
    }

    private bool Resume(IStageWait wait)
    {
        try
        {
            return wait.TryResume();
        }
        catch (Exception error)
        {
            log.Error(error);
            return true;
        }
    }
}

/// <summary>Something that waits for a stage.</summary>
internal interface IStageWait
{
    /// <summary>Resumes the waiting code if its time has come; false leaves it in the queue.</summary>
    bool TryResume();

    /// <summary>Resumes the waiting code with a cancellation.</summary>
    void Cancel();
}
