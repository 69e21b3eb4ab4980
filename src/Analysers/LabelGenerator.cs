using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Text.RegularExpressions;
using Microsoft.CodeAnalysis;

namespace Analysers;

/// <summary>
/// Writes the class <c>Label</c>: a constant for each key in the app's text files. "common_cancel" becomes <c>CommonCancel</c>,
/// unless its entry begins with a "label" of its own.
/// </summary>
[Generator]
public sealed class LabelGenerator : IIncrementalGenerator
{
    /// <summary>Strings and braces are all that is needed to find the keys; the content build reports broken files.</summary>
    private static readonly Regex Token = new(
        """
        "(?<text>(?:[^"\\]|\\.)*)"(?:\s*:\s*(?<open>\{)\s*"label"\s*:\s*"(?<label>\w+)")?|(?<open>\{)|(?<close>\})
        """
    );

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var files = context
            .AdditionalTextsProvider.Where(file => file.Path.EndsWith(".json") && Path.GetFileName(Path.GetDirectoryName(file.Path)) == "app")
            .Select((file, cancel) => (Name: Path.GetFileNameWithoutExtension(file.Path), Json: file.GetText(cancel)?.ToString() ?? ""));
        context.RegisterSourceOutput(files, (output, file) => output.AddSource($"Label.{file.Name}.cs", Write(file.Json)));
    }

    private static string Write(string json)
    {
        var code = new StringBuilder("namespace Tesmira.Core;\n\npublic static partial class Label\n{\n");
        foreach (var (key, name) in Keys(json))
            code.Append($"    public const string {name} = \"{key}\";\n");
        return code.Append("}\n").ToString();
    }

    private static IEnumerable<(string Key, string Name)> Keys(string json)
    {
        var depth = 0;
        foreach (Match token in Token.Matches(json))
        {
            var (text, label) = (token.Groups["text"], token.Groups["label"]);
            if (depth == 1 && text.Success)
                yield return (text.Value, label.Success ? label.Value : PascalCase(text.Value));
            depth += token.Groups["open"].Captures.Count - token.Groups["close"].Captures.Count;
        }
    }

    private static string PascalCase(string key) =>
        string.Concat(Regex.Split(key, "[^A-Za-z0-9]+").Where(word => word != "").Select(word => char.ToUpperInvariant(word[0]) + word.Substring(1)));
}
