/*
 * Gives access to the parts of a GLB file by index, by name or as whole lists. The constructor
 * parses the JSON at once, but wraps each mesh, texture, material and clip in a Lazy that calls
 * its reader on first access. Such a Lazy runs its reader once even if several threads ask, and
 * keeps an exception, so a broken part fails the same way each time without affecting the others.
 */
using System.Text.Json;

namespace Engine;

/// <summary>What a GLB file holds, each part read when it is first needed. Reading works on any thread.</summary>
internal sealed class Model
{
    private readonly Lazy<Mesh>[] _meshes;
    private readonly Lazy<Texture>[] _textures;
    private readonly Lazy<Material>[] _materials;
    private readonly Lazy<AnimationClip>[] _clips;
    private readonly Lazy<Material> _plainMaterial;

    private Model(GlbFile file)
    {
        File = file;
        // Must come before the buffers and the arrays, which are built from it.
        Json = Parse(file.Json.Span);
        Buffers = new ModelBuffers(Json, file.Binary);
        _meshes = Each(Json.Meshes, index => ModelMeshReader.Read(this, index));
        _textures = Each(Json.Textures, index => new ModelMaterialReader(this).ReadTexture(index));
        _materials = Each(Json.Materials, index => new ModelMaterialReader(this).Make(Json.Materials[index]));
        // Kept apart from _materials, so that the indices there match those in the file.
        _plainMaterial = new(() => new ModelMaterialReader(this).Make(new ModelMaterial { Name = "Plain" }));
        _clips = Each(Json.Animations, index => new ModelClipReader(this).Read(index));
    }

    public GlbFile File { get; }
    public ModelJson Json { get; }
    public ModelBuffers Buffers { get; }
    /// <summary>
    /// Like the three lists below, this reads all its parts and makes a new array on each access;
    /// MeshAt reads a single one.
    /// </summary>
    public IReadOnlyList<Mesh> Meshes => Array.ConvertAll(_meshes, mesh => mesh.Value);
    public IReadOnlyList<Texture> Textures => Array.ConvertAll(_textures, texture => texture.Value);
    public IReadOnlyList<Material> Materials => Array.ConvertAll(_materials, material => material.Value);
    public IReadOnlyList<AnimationClip> Clips => Array.ConvertAll(_clips, clip => clip.Value);

    /// <summary>For surfaces to which the file assigns no material.</summary>
    public Material PlainMaterial => _plainMaterial.Value;

    public static Model Read(ReadOnlyMemory<byte> file) => new(GlbFile.Read(file));

    /// <summary>Reads everything but the materials, which are quick and need the app's shaders.</summary>
    public void Prepare() => _ = (Meshes, Textures, Clips);

    public Mesh MeshAt(int index) => _meshes.At(index, "mesh").Value;

    public Texture TextureAt(int index) => _textures.At(index, "texture").Value;

    public Material MaterialAt(int index) => _materials.At(index, "material").Value;

    /// <summary>For each bone, the matrix from the mesh's space into the bone's, at rest.</summary>
    public Matrix4x4[] BindPosesOf(int skin)
    {
        var source = Json.Skins.At(skin, "skin");
        // Without matrices in the file, each joint gets the identity.
        if (source.InverseBindMatrices is not { } accessor)
            return [.. Enumerable.Repeat(Matrix4x4.Identity, source.Joints.Length)];
        // Mirrored like all geometry, since the file's matrices are right-handed.
        var poses = Array.ConvertAll(Buffers.Matrices(accessor), Mirror.Matrix);
        // Surplus matrices are cut off: of 5 matrices for 3 joints the first 3 remain, while 2
        // matrices for 3 joints throw.
        return poses.Length >= source.Joints.Length
            ? poses[..source.Joints.Length]
            : throw new InvalidDataException($"Skin {skin} has more bones than places for them.");
    }

    /// <summary>The part of this type and name. If the name is null, the first part of this type.</summary>
    public EngineObject? Find(Type type, string? name)
    {
        // A type other than the first three is looked up among the clips.
        return type == typeof(Mesh) ? Pick(Json.Meshes.ConvertAll(mesh => mesh.Name), _meshes)
            : type == typeof(Texture) ? Pick(Json.Textures.ConvertAll(NameOf), _textures)
            : type == typeof(Material) ? Pick(Json.Materials.ConvertAll(material => material.Name), _materials)
            : Pick(Json.Animations.ConvertAll(clip => clip.Name), _clips);

        // An unknown name gives index -1, and a null name in an empty list gives 0, which is not
        // below the length; both return null. Of several parts with the same name, the first is
        // found.
        T? Pick<T>(List<string?> names, Lazy<T>[] parts)
            where T : EngineObject =>
            (name == null ? 0 : names.IndexOf(name)) is >= 0 and var index && index < parts.Length ? parts[index].Value : null;
    }

    /// <summary>
    /// A texture without a name goes by its image's name; null if it has no image or that has no
    /// name either.
    /// </summary>
    public string? NameOf(ModelTexture texture) => texture.Name ?? (texture.Source is { } image ? Json.Images.At(image, "image").Name : null);

    private static ModelJson Parse(ReadOnlySpan<byte> json)
    {
        try
        {
            // The JSON text "null" parses without an error but gives no object.
            return JsonSerializer.Deserialize(json, ModelJsonFormat.Default.ModelJson) ?? throw new InvalidDataException("The model is empty.");
        }
        catch (JsonException error)
        {
            // Rethrown as the type that GlbFile.Read uses for broken files, so callers need to
            // handle only one.
            throw new InvalidDataException($"The model's JSON cannot be read: {error.Message}", error);
        }
    }

    /// <summary>
    /// Nothing is read here; each Lazy just remembers its own index.
    /// </summary>
    private static Lazy<T>[] Each<TSource, T>(List<TSource> sources, Func<int, T> read) =>
        [.. sources.Select((_, index) => new Lazy<T>(() => read(index)))];
}
