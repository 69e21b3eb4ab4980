using System.Xml.Linq;

namespace Tesmira.Content;

/// <summary>
/// Knows where every asset lies and follows the paths that stand in XML files. From them it learns what a bundle depends
/// on, and which references lead nowhere.
/// </summary>
internal sealed class ContentIndex
{
    private readonly Dictionary<string, MadeFile> _byName = [];
    private readonly Dictionary<string, MadeFile> _shaders = [];
    private readonly Dictionary<string, SortedSet<string>> _dependencies = [];
    private readonly List<string> _faults = [];
    private readonly Dictionary<string, List<string>> _missing = [];

    public ContentIndex(IReadOnlyList<MadeFile> files)
    {
        foreach (var file in files)
        {
            foreach (var name in Names(file))
                if (!_byName.TryAdd(name, file) && _byName[name].Path == file.Path)
                    _faults.Add($"{file.Path} comes from both {_byName[name].Generator} and {file.Generator}.");
            if (file.Bundle != null)
                _dependencies.TryAdd(file.Bundle, []);
        }
        foreach (var file in files.Where(file => file.Path.EndsWith(".glsl")))
            _shaders[ShaderName(file)] = file;
        foreach (var file in files.Where(file => file.Path.EndsWith(".xml")))
            Follow(file);
    }

    public IReadOnlyList<string> Faults =>
        [.. _faults, .. _missing.Select(name => $"Nobody makes {name.Key}, to which {name.Value.Count} files refer, such as {name.Value[0]}.")];

    /// <summary>Whether some file answers to the path by which code asks.</summary>
    public bool Has(string name) => _byName.ContainsKey(name);

    /// <summary>The other bundles that must be there before this one can be used.</summary>
    public IReadOnlyCollection<string> DependenciesOf(string bundle) => _dependencies[bundle];

    private static IEnumerable<string> Names(MadeFile file)
    {
        var path = file.Bundle != null ? file.Path : file.Path[(file.Path.IndexOf('/') + 1)..];
        return file.Path.StartsWith(ContentOutput.MasterFolder) ? [] : [path, Path.ChangeExtension(path, null)];
    }

    /// <summary>Materials call a shader by the name that its first line declares: //! shader "Toon/Hair".</summary>
    private static string ShaderName(MadeFile file) => File.ReadLines(file.File).First().Split('"').ElementAtOrDefault(1) ?? "";

    private void Follow(MadeFile file)
    {
        foreach (var attribute in XDocument.Load(file.File).Descendants().Attributes())
        {
            if (attribute.Name == "shader" && _shaders.TryGetValue(attribute.Value, out var shader))
                Link(file, shader, attribute.Value);
            foreach (var value in attribute.Value.Split(' '))
            {
                var isPath = value.StartsWith("Assets/") || (attribute.Name == "template" && !value.StartsWith('{'));
                if (!isPath)
                    continue;
                if (_byName.TryGetValue(value.Split('#')[0], out var target))
                    Link(file, target, value);
                else
                    _missing[value] = [.. _missing.GetValueOrDefault(value) ?? [], file.Path];
            }
        }
    }

    private void Link(MadeFile file, MadeFile target, string name)
    {
        if (file.Bundle == null && target.Bundle != null)
            _faults.Add($"{file.Path} is built in, but refers to {name} in the bundle {target.Bundle}.");
        else if (target.Bundle != null && target.Bundle != file.Bundle)
            _dependencies[file.Bundle!].Add(target.Bundle);
    }
}
