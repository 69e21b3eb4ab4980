using System.Globalization;

namespace Tesmira.Avatars;

/// <summary>
/// What swings on an avatar, gathered from the tables of its parts. The first field of each line is a name; the first
/// table that defines a name wins, so every part may bring the colliders that it needs.
/// </summary>
public sealed class SpringTable
{
    private readonly Dictionary<string, string[]> _springBones = [];
    private readonly Dictionary<string, string[]> _colliders = [];

    public IReadOnlyCollection<string[]> SpringBones => _springBones.Values;
    public IReadOnlyCollection<string[]> Colliders => _colliders.Values;

    public void Merge(string table)
    {
        Dictionary<string, string[]>? section = null;
        foreach (var line in table.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            if (line[0] == '[')
                section =
                    line.Equals("[SpringBones]", StringComparison.OrdinalIgnoreCase) ? _springBones
                    : line.Equals("[Colliders]", StringComparison.OrdinalIgnoreCase) ? _colliders
                    : null;
            else if (line.Split(',', '\t') is var fields)
                section?.TryAdd(fields[0], fields);
    }

    /// <summary>Makes the bones of the character swing. What names a bone that the character lacks is left out.</summary>
    public void Build(SpringManager manager, Func<string, SceneObject?> find)
    {
        var colliders = new Dictionary<string, SpringCollider>();
        foreach (var fields in _colliders.Values)
            if (find(fields[1]) is { } bone)
                colliders[fields[0]] = new SpringCollider(bone, Vector(fields, 2), Number(fields[5]), Number(fields[6]));
        foreach (var fields in _springBones.Values)
            if (find(fields[0]) is { } bone && find(fields[1]) is { } tip)
                manager.Add(
                    new SpringBone(bone, Vector3.Transform(tip.Position, bone.WorldToLocal))
                    {
                        StiffnessForce = Number(fields[2]),
                        DragForce = Number(fields[3]),
                        SpringForce = Vector(fields, 4),
                        YAngleLimits = (Number(fields[7]), Number(fields[8])),
                        ZAngleLimits = (Number(fields[9]), Number(fields[10])),
                        Radius = Number(fields[11]),
                        Colliders = [.. fields[12].Split(' ').Where(colliders.ContainsKey).Select(name => colliders[name])],
                    }
                );
    }

    private static Vector3 Vector(string[] fields, int first) => new(Number(fields[first]), Number(fields[first + 1]), Number(fields[first + 2]));

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
