namespace Tesmira.Avatars;

/// <summary>A foreign skeleton under the names of our own.</summary>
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
        reference.GetBone(name) is { } known && (bones.GetValueOrDefault(name) ?? model.Find(name)) is { } own
            ? new HumanoidCharacterBone(character, own, known)
            : null;
}
