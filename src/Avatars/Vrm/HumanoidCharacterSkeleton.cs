namespace Tesmira.Avatars;

/// <summary>The skeleton of an imported character, whose bones are found by the names that our own skeleton uses.</summary>
internal sealed class HumanoidCharacterSkeleton(
    SceneObject character,
    SceneObject model,
    ICharacterSkeleton reference,
    IReadOnlyDictionary<string, SceneObject> bones
) : ICharacterSkeleton
{
    public bool IsOriginalCharacterSkeleton => false;
    public ICharacterBone RootBone => new CharacterBone(character, character, isRoot: true);

    public ICharacterBone? GetBone(string name) =>
        reference.GetBone(name) is { } referenceBone && (bones.GetValueOrDefault(name) ?? model.Find(name)) is { } bone
            ? new HumanoidCharacterBone(character, bone, referenceBone)
            : null;
}
