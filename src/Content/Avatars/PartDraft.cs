namespace Tesmira.Content;

/// <summary>One part while it is put together: its pieces as drawn on the smaller body, and the bones it brings.</summary>
internal sealed class PartDraft(BodyPieces body, string item, string slot, Skeleton? skeleton = null)
{
    private static readonly string[] HeadSlots = ["Hair", "Wig", "FaceEyes", "Eyebrows", "FaceMouth", "Ears"];

    /// <summary>The name of its file and its root object.</summary>
    public string Name => $"{item}_{slot}";

    public string Slot => slot;
    public BodyPieces Body => body;

    /// <summary>The body's bones; a part may add its own below them.</summary>
    public Skeleton Skeleton { get; } = skeleton ?? new(body.Skeleton);

    public List<Mesh> Pieces { get; } = [];

    /// <summary>Locators of its own, for things that are worn on it.</summary>
    public List<string> Locators { get; } = [];

    /// <summary>How its own bones swing.</summary>
    public List<SpringBoneChain> Chains { get; } = [];

    /// <summary>These keep the hair out of a part that is worn on the body.</summary>
    public List<SpringBoneCollider> Colliders { get; } = [];

    /// <summary>All blend shapes in their fixed order.</summary>
    public IReadOnlyList<string> BlendShapes { get; init; } = [];

    /// <summary>The picture of both irises, for a part that has them.</summary>
    public byte[]? IrisPicture { get; init; }

    /// <summary>Worn on a locator: a rigid thing that any character can put on.</summary>
    public bool IsAccessory => slot.StartsWith("ACC_");

    /// <summary>Drawn on the head, and enlarged with it.</summary>
    public bool IsOnHead => HeadSlots.Contains(slot) || HangsOnPart || slot is "ACC_LeftEar" or "ACC_RightEar";

    /// <summary>Its locator comes with the hair or the eyes, not with the skeleton.</summary>
    public bool HangsOnPart => IsAccessory && (slot.Contains("Hair") || slot.StartsWith(HeadLocators.OfEyes));

    /// <summary>How shoes lift the heel, in degrees.</summary>
    public float HeelAngle { get; init; }

    public PartDraft With(params IEnumerable<Mesh> pieces)
    {
        Pieces.AddRange(pieces.Where(piece => piece.Triangles > 0));
        return this;
    }
}

/// <summary>
/// Bones that swing one after another. Stiffness pulls them back, drag slows them down, the radius keeps them off the body,
/// and none turns further than the limit, in degrees.
/// </summary>
internal sealed record SpringBoneChain(
    IReadOnlyList<string> Bones,
    string Tip,
    float Stiffness,
    float Drag,
    float Radius,
    float Limit,
    string[] Colliders
)
{
    /// <summary>How far a bone turns to its back, away from its Y axis. Cloth must not enter the body.</summary>
    public float Inwards { get; init; } = Limit;

    /// <summary>How far a bone turns to its sides.</summary>
    public float Aside { get; init; } = Limit;

    /// <summary>For a skirt, whose bones hang on one leg, the other one.</summary>
    public string OtherLeg { get; init; } = "";
}

/// <summary>A sphere, or a capsule along its bone. The position is in the bone's frame, where -X is along the bone and Y to the front.</summary>
internal sealed record SpringBoneCollider(string Name, string Bone, Vector3 At, float Radius, float Length);
