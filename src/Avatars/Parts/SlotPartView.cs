namespace Tesmira.Avatars;

/// <summary>On the root of every part: attaches it to a character.</summary>
public sealed class SlotPartView : Component
{
    [Authored("views")]
    private readonly List<MeshView> _views = [];

    public IReadOnlyList<MeshView> MeshViews => _views;

    /// <summary>The points that the part itself offers, or null.</summary>
    [Authored]
    public CharacterSkeleton? Skeleton { get; private set; }

    public void Attach(CharacterView character, string slot)
    {
        if (character.GetTransform(Slot.GetBoneNameToAttach(slot)) is { } bone)
            Owner.SetParent(bone, Keep.Local);
        foreach (var view in _views)
        {
            view.Attach(character);
            view.Owner.Require<Renderer>().Limb = Slot.LimbOf(slot);
        }
    }
}

/// <summary>One mesh of a part.</summary>
public abstract class MeshView : Component
{
    public abstract void Attach(CharacterView character);
}

/// <summary>A mesh that keeps its shape.</summary>
public sealed class PartMeshView : MeshView
{
    public override void Attach(CharacterView character) { }
}

/// <summary>A mesh that follows the character's bones, which it knows by name.</summary>
public sealed class PartSkinnedMeshView : MeshView
{
    [Authored("rootBoneName")]
    private readonly string _rootBoneName = "";

    [Authored("bonesName")]
    private readonly List<string> _bonesName = [];

    public override void Attach(CharacterView character)
    {
        var renderer = Owner.Require<SkinnedRenderer>();
        renderer.RootBone = character.GetTransform(_rootBoneName);
        renderer.Bones = [.. _bonesName.Select(character.GetTransform)];
    }
}
