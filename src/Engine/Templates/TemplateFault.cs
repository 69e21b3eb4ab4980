namespace Engine;

/// <summary>Something wrong in a file; line 0 means the file as a whole.</summary>
public readonly record struct TemplateFault(string Path, int Line, string Message)
{
    public override string ToString() => Line > 0 ? $"{Path}({Line}): {Message}" : $"{Path}: {Message}";
}
