namespace Tesmira.Avatars;

/// <summary>How a garment's chains swing in a VRM file, where converted values do not suit it. The asset is named after the trunk mesh.</summary>
public sealed class VrmAdjustParameter : DataAsset
{
    /// <summary>Root bones of the chains that it is meant for.</summary>
    [Authored]
    public List<string> TargetBoneNames { get; set; } = [];

    /// <summary>Whether stiffness and gravity are applied.</summary>
    [Authored]
    public bool IsUpdateGravity { get; set; }

    [Authored]
    public float StiffnessForce { get; set; }

    [Authored]
    public float GravityPower { get; set; } = 1;

    /// <summary>Whether drag, radius and the excluded collider are applied.</summary>
    [Authored]
    public bool IsUpdateCollider { get; set; }

    [Authored]
    public float DragForce { get; set; } = 0.76f;

    [Authored]
    public float HitRadius { get; set; } = 0.001f;

    /// <summary>The object whose colliders the chains pass through.</summary>
    [Authored]
    public string ExcludeColliderName { get; set; } = "";

    internal void Adjust(IEnumerable<AvatarVrmSpringBone> chains)
    {
        foreach (var chain in chains.Where(chain => TargetBoneNames.Contains(chain.RootBone.Name)))
        {
            if (IsUpdateGravity)
            {
                chain.StiffnessForce = StiffnessForce;
                chain.GravityPower = GravityPower;
            }
            if (!IsUpdateCollider)
                continue;
            chain.DragForce = DragForce;
            chain.HitRadius = HitRadius;
            chain.ColliderGroups.RemoveAll(group => group.Node.Name == ExcludeColliderName);
        }
    }
}
