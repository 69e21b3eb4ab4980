namespace Engine;

/// <summary>What waits for the Destroy stage.</summary>
internal sealed class DestroyQueue(AppHost host)
{
    private readonly List<(EngineObject Object, double Due)> _waiting = [];

    public void Add(EngineObject engineObject, float delay) =>
        _waiting.Add((engineObject, delay > 0 ? host.Time.Now + delay : double.NegativeInfinity));

    /// <summary>Destroys what is due, also what asks for it while this runs: a window and its cover leave together.</summary>
    public void Destroy()
    {
        for (var i = 0; i < _waiting.Count; i++)
            if (_waiting[i].Due <= host.Time.Now)
                _waiting[i].Object.DestroyNow();
        _waiting.RemoveAll(static entry => !entry.Object.Alive);
    }
}
