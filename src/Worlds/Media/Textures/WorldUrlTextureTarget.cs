namespace Tesmira.Worlds;

/// <summary>A surface that shows an image from the network: in full, as a region of the low-resolution atlas, or its default.</summary>
public sealed class WorldUrlTextureTarget : Component
{
    private static readonly NameHash MainTex = "_MainTex";

    [Authored]
    private readonly MeshRenderer? _targetRenderer;

    /// <summary>White without one.</summary>
    [Authored]
    private readonly Texture? _defaultTexture;

    private Mesh? _defaultMesh;
    private Mesh? _regionMesh;
    private Rect _region;

    public enum Source
    {
        /// <summary>The settings file names the image of this <see cref="Id"/>.</summary>
        Json,

        /// <summary>Its own <see cref="WorldUrlTextureTarget.Url"/>, which also stands in for a missing <see cref="Id"/>.</summary>
        Url,
    }

    [Authored]
    public Source UrlSource { get; private set; }

    [Authored]
    public string Id { get; private set; } = "";

    [Authored]
    public string Url { get; private set; } = "";

    /// <summary>Without a renderer and a mesh, the surface never changes.</summary>
    public void Setup()
    {
        if (UrlSource == Source.Url && Id == "")
            Id = Url;
        _defaultMesh = _targetRenderer != null ? _targetRenderer.Mesh : null;
        RemoveTexture();
    }

    public void SetTexture(Texture? newTexture) => Show(newTexture, _defaultMesh);

    public void SetTexture(Texture atlas, Rect uv)
    {
        if (_defaultMesh == null)
            return;
        if (_regionMesh == null)
        {
            _regionMesh = new()
            {
                Positions = _defaultMesh.Positions,
                Normals = _defaultMesh.Normals,
                Colors = _defaultMesh.Colors,
            };
            _regionMesh.Parts.AddRange(_defaultMesh.Parts);
        }
        if (_region != uv)
        {
            _region = uv;
            _regionMesh.Uvs = Array.ConvertAll(_defaultMesh.Uvs, own => uv.Min + own * uv.Size);
            _regionMesh.Apply();
        }
        Show(atlas, _regionMesh);
    }

    public void RemoveTexture() => SetTexture(_defaultTexture);

    protected override void OnDestroy()
    {
        if (_regionMesh != null)
            _regionMesh.Destroy();
    }

    private void Show(Texture? texture, Mesh? mesh)
    {
        if (mesh == null || _targetRenderer == null)
            return;
        _targetRenderer.Mesh = mesh;
        _targetRenderer.OwnValues().Set(MainTex, texture);
    }
}
