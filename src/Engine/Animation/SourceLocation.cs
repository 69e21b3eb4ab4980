namespace Engine;

/// <summary>Where something was written, for a slip that shows only when it is played.</summary>
internal sealed class SourceLocation(string path, int line)
{
    private bool _warned;

    /// <summary>No error, because what is missing now may still be added.</summary>
    public void WarnOnce(string message, EngineObject about)
    {
        if (!_warned)
            App.Log.Warning(new TemplateFault(path, line, message).ToString(), about);
        _warned = true;
    }
}
