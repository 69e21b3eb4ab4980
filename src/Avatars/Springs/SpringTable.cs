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

    public static SpringTable MergeCsvs(IEnumerable<string?> csvs)
    {
        var merged = new SpringTable();
        foreach (var table in csvs.OfType<string>())
            merged.Merge(table);
        return merged;
    }

    /// <summary>A line that cannot be read is left out: hair that hangs still is better than no avatar.</summary>
    public void Merge(string table)
    {
        var section = "";
        foreach (var line in table.Split('\n', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
            if (line[0] == '[')
                section = line.ToLowerInvariant();
            else if (section == "[springbones]")
                Add(_springBones, line, numbers: 10);
            else if (section == "[colliders]")
                Add(_colliders, line, numbers: 5);
    }

    /// <summary>Makes the bones of the character swing. A line is left out if it names a bone that the character lacks.</summary>
    public void Build(SpringManager manager, Func<string, SceneObject?> find)
    {
        var colliders = new Dictionary<string, SpringCollider>();
        foreach (var fields in _colliders.Values)
            if (find(fields[1]) is { } bone)
                colliders[fields[0]] = new SpringCollider(bone, Vector(fields, 2), Number(fields[5]), Number(fields[6]));
        manager.Colliders.AddRange(colliders.Values);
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
                        Legs = fields.ElementAtOrDefault(13) is { } name && find(name) is { } otherLeg ? new LegPair(bone, otherLeg) : null,
                        Above = manager.Bones.FirstOrDefault(above => above.Bone == bone.Parent),
                        Colliders = [.. fields.ElementAtOrDefault(12)?.Split(' ').Where(colliders.ContainsKey).Select(name => colliders[name]) ?? []],
                    }
                );
    }

    /// <param name="numbers">How many follow the two names with which every record begins.</param>
    private static void Add(Dictionary<string, string[]> records, string line, int numbers)
    {
        var fields = line.Split(',', '\t');
        if (line.StartsWith("//", StringComparison.Ordinal))
            return;
        if (fields.Skip(2).Take(numbers).Count(IsNumber) == numbers)
            records.TryAdd(fields[0], fields);
        else
            App.Log.Warning($"This line of a spring table cannot be read: {line}");
    }

    private static bool IsNumber(string text) => float.TryParse(text, CultureInfo.InvariantCulture, out var number) && float.IsFinite(number);

    private static Vector3 Vector(string[] fields, int first) => new(Number(fields[first]), Number(fields[first + 1]), Number(fields[first + 2]));

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
