namespace Engine;

/// <summary>The file and line of a track, for warnings about mistakes that only show when it is played.</summary>
internal sealed class SourceLocation(string path, int line)
{
    private bool _warned;

    /// <summary>Logs a warning and no error, because what is missing now may still be added.</summary>
    public void WarnOnce(string message, EngineObject about)
    {
        if (!_warned)
            App.Log.Warning(new TemplateFault(path, line, message).ToString(), about);
        _warned = true;
    }
}
