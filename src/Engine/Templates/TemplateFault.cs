using System.Xml;

namespace Engine;

/// <summary>Something wrong in a file; line 0 means the file as a whole.</summary>
public readonly record struct TemplateFault(string Path, int Line, string Message)
{
    internal static TemplateFault Of(string path, Exception error) => new(path, (error as XmlException)?.LineNumber ?? 0, error.Message);

    public override string ToString() => Line > 0 ? $"{Path}({Line}): {Message}" : $"{Path}: {Message}";
}
