/*
 * Measures how heavy an item is to draw and formats the figures as text. DescribeAsync first loads
 * the part templates and the spring bone tables, then runs the mesh, material and texture helpers
 * over the templates. The small helpers keep no state and can be called alone, as the search for
 * the heaviest items does with GetMeshes and CountTriangles.
 */
using System.Globalization;

namespace Tesmira.DevTools;

/// <summary>What an item costs to draw.</summary>
public static class DebugRendererStatsUtility
{
    /// <summary>
    /// A mesh comes out once for each renderer that uses it, so a shared mesh counts repeatedly in
    /// the sums; renderers without a mesh are dropped.
    /// </summary>
    public static IEnumerable<Mesh> GetMeshes(SceneObject root) =>
        root.GetAllBelow<Renderer>(inactiveToo: true)
            .Select(static renderer => (renderer as SkinnedRenderer)?.Mesh ?? (renderer as MeshRenderer)?.Mesh)
            .OfType<Mesh>();

    public static int CountTriangles(Mesh mesh) => mesh.Parts.Sum(static indices => indices.Length / 3);

    public static IEnumerable<Texture> GetMaterialTextures(Material material) =>
        material
            .Shader.Properties.Where(static property => property.Kind == ShaderPropertyKind.Texture)
            .Select(property => material.GetTexture(property.Name))
            .OfType<Texture>();

    /// <summary>
    /// The length of the cross product is the area of the parallelogram: legs of 3 and 4 at a right
    /// angle give 12 / 2 = 6.
    /// </summary>
    public static float CalculateTriangleArea(Vector3 p, Vector3 q, Vector3 r) => Vector3.Cross(q - p, r - p).Length() / 2;

    public static float CalculateMeshArea(Mesh mesh) =>
        mesh
            .Parts.SelectMany(static indices => indices.Chunk(3))
            .Sum(triangle => CalculateTriangleArea(mesh.Positions[triangle[0]], mesh.Positions[triangle[1]], mesh.Positions[triangle[2]]));

    /// <summary>Loads the templates of those parts of the item that have one.</summary>
    public static async Task<List<SceneObject>> LoadPartsAsync(PartsSet set, AssetBundleMemoryUnLoader unLoader, CancellationToken cancel)
    {
        // The query is lazy: the loads start together when WhenAll runs through it. Parts that
        // load as null are left out, so the result can be shorter than the list of parts.
        var loads = set
            .Parts.Where(static part => part.Name != Part.Blank && !Slot.IsWithoutMesh(part.Slot))
            .Select(part => MyResources.LoadAvatarPartAsync(set.OriginalType, part.Slot, part.Name, unLoader, cancel));
        return [.. (await Task.WhenAll(loads)).OfType<ObjectTemplate>().Select(static template => template.Root)];
    }

    public static async Task<int> CalculateSpringBoneCountAsync(PartsSet set, AssetBundleMemoryUnLoader unLoader, CancellationToken cancel)
    {
        var tables = await Task.WhenAll(
            set.Parts.Select(part => MyResources.LoadAvatarDynamicsAsync(set.OriginalType, part.Slot, part.Name, unLoader, cancel))
        );
        // Merges the tables before counting, with null for a part that has none, rather than
        // adding up counts per part.
        return SpringTable.MergeCsvs(tables.Select(static table => table == null ? null : table.Text)).SpringBones.Count;
    }

    public static async Task<string> DescribeAsync(PartsSet set, AssetBundleMemoryUnLoader unLoader, CancellationToken cancel)
    {
        var parts = await LoadPartsAsync(set, unLoader, cancel);
        var springs = await CalculateSpringBoneCountAsync(set, unLoader, cancel);
        var meshes = parts.SelectMany(GetMeshes).ToList();
        var materials = parts
            .SelectMany(static part => part.GetAllBelow<Renderer>(inactiveToo: true))
            .SelectMany(static renderer => renderer.SharedMaterials)
            .ToList();
        var shaders = materials
            .Select(static material => material.Shader.Name.Replace("Brelm/Toon/Avatar/", "", StringComparison.OrdinalIgnoreCase))
            .Distinct();
        // Distinct compares the textures before they become text, so two different textures of the
        // same name and size are both listed.
        var textures = materials
            .SelectMany(GetMaterialTextures)
            .Distinct()
            .Select(static texture => $"{texture.Name}({texture.Width}x{texture.Height})");
        return string.Create(
            CultureInfo.InvariantCulture,
            $"""
            【ポリゴン】{meshes.Sum(CountTriangles):#,0}
            【頂点】{meshes.Sum(static mesh => mesh.Positions.Length):#,0}
            【揺れもの数】{springs}
            【メッシュ面積】{meshes.Sum(CalculateMeshArea)}
            【シェーダー】
            {string.Join(",\n", shaders)}
            【テクスチャ】
            {string.Join(",\n", textures)}
            """
        );
    }
}
