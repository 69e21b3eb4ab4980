namespace Engine;

/// <summary>Objects that will be destroyed in the Destroy stage.</summary>
internal sealed class DestroyQueue(AppHost host)
{
    private readonly List<(EngineObject Object, double Due)> _waiting = [];

    public void Add(EngineObject engineObject, float delay) =>
        _waiting.Add((engineObject, delay > 0 ? host.Time.Now + delay : double.NegativeInfinity));

    /// <summary>Destroys what is due, including objects queued meanwhile: so a window and its cover disappear in the same frame.</summary>
    public void Destroy()
    {
        for (var i = 0; i < _waiting.Count; i++)
            if (_waiting[i].Due <= host.Time.Now)
                _waiting[i].Object.DestroyNow();
        _waiting.RemoveAll(static entry => !entry.Object.Alive);
    }
}
