using System.Globalization;
using System.Text;

namespace Tesmira.Content;

/// <summary>
/// The record text from which the program makes spring bones. The first field of a record is its name; the first table that
/// defines a name is used for it, so every table may bring the colliders it needs.
/// </summary>
internal static class SpringBoneTable
{
    private static readonly SpringBoneCollider[] OfBody =
    [
        new("Head", "Head", new(-.12f, 0, 0), .105f, 0),
        new("Chest", "Spine1", new(-.05f, 0, 0), .100f, .10f),
        new("LeftShoulder", "LeftArm", default, .062f, .16f),
        new("RightShoulder", "RightArm", default, .062f, .16f),
    ];

    /// <param name="own">Colliders that the part brings for the chains of others.</param>
    public static string Write(IReadOnlyList<SpringBoneChain> chains, params IReadOnlyList<SpringBoneCollider> own)
    {
        var text = new StringBuilder("[SpringBones]\n");
        foreach (var chain in chains)
            // The fields have the order in which SpringTable reads them; 0, -10, 0 is a steady pull downwards.
            for (var i = 0; i < chain.Bones.Count; i++)
            {
                var tip = i + 1 < chain.Bones.Count ? chain.Bones[i + 1] : chain.Tip;
                Add(
                    chain.Bones[i],
                    tip,
                    chain.Stiffness,
                    chain.Drag,
                    0,
                    -10,
                    0,
                    -chain.Aside,
                    chain.Aside,
                    -chain.Limit,
                    chain.Inwards,
                    chain.Radius,
                    string.Join(' ', chain.Colliders),
                    chain.OtherLeg
                );
            }
        text.Append("\n[Colliders]\n");
        foreach (
            var (name, bone, at, radius, length) in OfBody.Where(collider => chains.Any(chain => chain.Colliders.Contains(collider.Name))).Concat(own)
        )
            Add(name, bone, at.X, at.Y, at.Z, radius, length);
        return text.ToString();

        void Add(params ReadOnlySpan<object> fields)
        {
            for (var i = 0; i < fields.Length; i++)
                text.Append(i > 0 ? "," : "").Append(Convert.ToString(fields[i], CultureInfo.InvariantCulture));
            text.Append('\n');
        }
    }
}
