namespace Tesmira.Avatars;

/// <summary>The app's own skeleton: the points to which parts are attached, by name.</summary>
public sealed class CharacterSkeleton : Component, ICharacterSkeleton
{
    [Authored]
    private readonly List<BoneData> _anchorList = [];

    [Authored]
    private readonly List<BoneData> _slotList = [];

    public bool IsOriginalCharacterSkeleton => true;
    public ICharacterBone RootBone => new CharacterBone(Owner, Owner, isRoot: true);

    public IReadOnlyList<BoneData> GetAnchorList() => _anchorList;

    public IReadOnlyList<BoneData> GetSlotList() => _slotList;

    public ICharacterBone? GetBone(string name) => GetTransform(name) is { } found ? new CharacterBone(Owner, found, isRoot: false) : null;

    /// <summary>The anchor of that name, else the slot, else null.</summary>
    public SceneObject? GetTransform(string name) => (_anchorList.Find(bone => bone.Name == name) ?? _slotList.Find(bone => bone.Name == name))?.Tf;

    /// <summary>
    /// Adds the points to the dictionaries. If a name is already there, its object stays, and this skeleton uses that object too.
    /// </summary>
    public void MergeAnchorsAndSlots(IDictionary<string, SceneObject> anchorDict, IDictionary<string, SceneObject> slotDict)
    {
        Merge(_anchorList, anchorDict);
        Merge(_slotList, slotDict);
    }

    private static void Merge(List<BoneData> list, IDictionary<string, SceneObject> known)
    {
        foreach (var bone in list)
            if (known.TryGetValue(bone.Name, out var first))
                bone.Tf = first;
            else
                known.Add(bone.Name, bone.Tf);
    }
}

/// <summary>A named point of a skeleton.</summary>
public sealed class BoneData
{
    [Authored]
    public string Name { get; set; } = "";

    [Authored]
    public SceneObject Tf { get; set; }
}
