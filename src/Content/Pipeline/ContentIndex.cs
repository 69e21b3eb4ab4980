/*
 * Builds, in the constructor, a lookup from load names to made files, then resolves against it
 * what the attributes of the XML files refer to. Names, shaders and text keys are gathered from
 * the whole list before the first XML file is followed, because a reference may point to a file
 * further down the list. A path or shader that resolves goes to Link, which records a bundle
 * dependency or a fault. What doesn't resolve goes to AddMissing, and Faults reports both kinds
 * together.
 */
using System.Xml;
using System.Xml.Linq;
using Tesmira.Core;

namespace Tesmira.Content;

/// <summary>
/// Knows where every asset lies and follows the paths in XML files. From them it learns what a bundle depends
/// on, and which references lead nowhere.
/// </summary>
internal sealed class ContentIndex
{
    private readonly Dictionary<string, MadeFile> _byName = [];
    private readonly Dictionary<string, MadeFile> _shaders = [];
    private readonly Dictionary<string, SortedSet<string>> _dependencies = [];
    /// <summary>
    /// The first folder of each load name. Outside "template" attributes, a word with a slash
    /// counts as a path only if it begins with one of these; other words are skipped without a
    /// fault.
    /// </summary>
    private readonly HashSet<string> _folders = [];
    private readonly HashSet<string> _textKeys;
    private readonly List<string> _faults = [];
    /// <summary>
    /// Keyed by what is missing, with the "source:line" of each reference, so that Faults gives one
    /// message for each key. Three references read as the first one "and 2 others".
    /// </summary>
    private readonly Dictionary<string, List<string>> _missing = [];

    public ContentIndex(IReadOnlyList<MadeFile> files)
    {
        _textKeys = LocalisedTexts.KeysIn(files);
        foreach (var file in files)
        {
            foreach (var name in Names(file))
            {
                // "Cap.png" and "Cap.xml" in one folder share the name without extension. The
                // first in the list keeps it, and only an equal full path is a fault.
                if (!_byName.TryAdd(name, file) && _byName[name].Path == file.Path)
                    _faults.Add($"{file.Path} comes from both {_byName[name].Generator} and {file.Generator}.");
                _folders.Add(FirstFolder(name));
            }
            // Gives bundles without links an empty set too, so that Link and DependenciesOf can
            // index directly. A bundle that isn't in the list throws there.
            if (file.Bundle != null)
                _dependencies.TryAdd(file.Bundle, []);
        }
        foreach (var file in files.Where(file => file.Path.EndsWith(".glsl")))
            _shaders[ShaderName(file)] = file;
        foreach (var file in files.Where(file => file.Path.EndsWith(".xml")))
            Follow(file);
    }

    public IReadOnlyList<string> Faults =>
        [
            .. _faults,
            .. _missing.Select(name =>
                $"Nobody makes {name.Key}, which {name.Value[0]} needs{(name.Value.Count > 1 ? $", and {name.Value.Count - 1} others" : "")}."
            ),
        ];

    /// <summary>Whether code can load an asset by this path.</summary>
    public bool Has(string name) => _byName.ContainsKey(name);

    /// <summary>The other bundles that must be there before this one can be used.</summary>
    public IReadOnlyCollection<string> DependenciesOf(string bundle) => _dependencies[bundle];

    private static IEnumerable<string> Names(MadeFile file)
    {
        // A file outside a bundle loses its first folder: "built-in/Images/A.png" is found as
        // "Images/A.png" and "Images/A".
        var path = file.Bundle != null ? file.Path : file.Path[(file.Path.IndexOf('/') + 1)..];
        return file.Path.StartsWith(ContentOutput.MasterFolder) ? [] : [path, Path.ChangeExtension(path, null)];
    }

    /// <summary>Materials call a shader by the name that its first line declares: //! shader "Toon/Hair".</summary>
    private static string ShaderName(MadeFile file) => File.ReadLines(file.File).First().Split('"').ElementAtOrDefault(1) ?? "";

    private void Follow(MadeFile file)
    {
        foreach (var attribute in AttributesOf(file))
            if (attribute.Name == "shader")
                FollowShader(file, attribute);
            else if (attribute.Parent!.Name == nameof(LocalisedText) && attribute.Name == "key")
                FollowText(file, attribute);
            else
                foreach (var path in attribute.Value.Split(' ').Where(value => IsPath(attribute, value)))
                    FollowPath(file, attribute, path);
    }

    private IReadOnlyList<XAttribute> AttributesOf(MadeFile file)
    {
        try
        {
            return [.. XDocument.Load(file.File, LoadOptions.SetLineInfo).Descendants().Attributes()];
        }
        catch (XmlException error)
        {
            // Malformed XML counts as having no attributes, so the remaining files are still
            // checked.
            _faults.Add($"{file.Path} cannot be read: {error.Message}");
            return [];
        }
    }

    /// <summary>
    /// Whether a word of an attribute names an asset. Paths of objects look alike, but do not begin with a folder of assets.
    /// </summary>
    private bool IsPath(XAttribute attribute, string value) =>
        attribute.Name == "template" ? !value.StartsWith('{') : value.Contains('/') && _folders.Contains(FirstFolder(value));

    private void FollowPath(MadeFile file, XAttribute attribute, string path)
    {
        // What follows "#" plays no part in the lookup, but stays in the messages.
        if (_byName.TryGetValue(path.Split('#')[0], out var target))
            Link(file, target, path);
        else
            AddMissing(path, file, attribute);
    }

    private void FollowShader(MadeFile file, XAttribute attribute)
    {
        var name = attribute.Value;
        // Made shaders are looked up first, so the "Engine/" prefix only excuses names that nobody
        // made.
        if (_shaders.TryGetValue(name, out var shader))
            Link(file, shader, name);
        else if (!name.StartsWith("Engine/"))
            AddMissing($"the shader {name}", file, attribute);
    }

    private void FollowText(MadeFile file, XAttribute attribute)
    {
        var key = attribute.Value;
        if (!_textKeys.Contains(key))
            AddMissing($"the text \"{key}\" in every language", file, attribute);
    }

    private void AddMissing(string what, MadeFile file, IXmlLineInfo lineInfo) =>
        _missing[what] = [.. _missing.GetValueOrDefault(what) ?? [], $"{file.Source}:{lineInfo.LineNumber}"];

    private static string FirstFolder(string path) => path.Split('/')[0];

    private void Link(MadeFile file, MadeFile target, string name)
    {
        // A target that is built in, or in the same bundle, needs no entry. Past this test, a
        // target in a bundle implies that the file has one too, which the "!" below relies on.
        if (file.Bundle == null && target.Bundle != null)
            _faults.Add($"{file.Path} is built in, but refers to {name} in the bundle {target.Bundle}.");
        else if (target.Bundle != null && target.Bundle != file.Bundle)
            _dependencies[file.Bundle!].Add(target.Bundle);
    }
}
