/*
 * Puts a source in its bundle nearly unchanged, after a check that depends on its kind. XML is
 * parsed and its short paths are expanded, JSON is only parsed, and the other listed kinds are
 * copied byte for byte.
 */
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Tesmira.Content;

/// <summary>A file that the program reads as it is written: a template, material, clip, style sheet or table. Short paths are expanded.</summary>
internal sealed partial class CopiedFile(string source) : BundledFile(source)
{
    private static readonly string[] Plain = [".css", ".json", ".csv", ".txt", ".png", ".jpg", ".ogg", ".wav", ".glb"];

    public override void Make(ProjectFolder project, ContentOutput output)
    {
        if (Name.EndsWith(".xml"))
        {
            // The result is dropped, because the text itself is written, with its layout and
            // comments.
            Xml.Read(project, Name);
            Put(output, AssetPath, ShortPath().Replace(project.Text(Name), start => Resolve(Name, start.Value)));
            return;
        }
        if (!Plain.Contains(Path.GetExtension(Name)))
            throw ContentException.At(Name, 1, "Nothing is made of such a file. docs/content.md lists the kinds.");
        if (Name.EndsWith(".json"))
            CheckJson(project.Text(Name));
        Put(output, AssetPath, File.ReadAllBytes(Path.Combine(project.Root, Name)));
    }

    private void CheckJson(string text)
    {
        try
        {
            JsonDocument.Parse(text).Dispose();
        }
        catch (JsonException error)
        {
            // The parser counts lines from 0, the error message from 1.
            throw ContentException.At(Name, (int)(error.LineNumber ?? 0) + 1, error.Message);
        }
    }

    /// <summary>
    /// Matches only straight after a quote or white space, so the "./" within "../" stays as it is.
    /// </summary>
    [GeneratedRegex("""(?<=["'\s])[.~]/""")]
    private static partial Regex ShortPath();
}
