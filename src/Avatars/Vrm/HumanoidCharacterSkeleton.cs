namespace Tesmira.Avatars;

/// <summary>The skeleton of an imported character, whose bones are found by the names that our own skeleton uses.</summary>
internal sealed class HumanoidCharacterSkeleton(
    SceneObject character,
    SceneObject model,
    ICharacterSkeleton reference,
    IReadOnlyDictionary<string, SceneObject> bones
) : ICharacterSkeleton
{
    /// <summary>Each knows its rest pose, which nobody who asks for it later could see any more.</summary>
    private readonly Dictionary<string, HumanoidCharacterBone> _known = [];

    public bool IsOriginalCharacterSkeleton => false;
    public ICharacterBone RootBone => new CharacterBone(character, character, isRoot: true);

    public ICharacterBone? GetBone(string name)
    {
        if (_known.TryGetValue(name, out var known))
            return known;
        var found = FindBone(name);
        if (found != null)
            _known.Add(name, found);
        return found;
    }

    private HumanoidCharacterBone? FindBone(string name) =>
        reference.GetBone(name) is { } referenceBone && (bones.GetValueOrDefault(name) ?? model.Find(name)) is { } bone
            ? new HumanoidCharacterBone(character, bone, referenceBone)
            : null;
}
