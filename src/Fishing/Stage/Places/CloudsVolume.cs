namespace Tesmira.Fishing;

/// <summary>A bank of clouds: stacked slices, on which the material draws the clouds.</summary>
public sealed class CloudsVolume : Component
{
    [Authored]
    private readonly int _volumeSamples = 50;

    /// <summary>The slices take up half of it.</summary>
    [Authored]
    private readonly float _volumeSize = 500;

    [Authored]
    private readonly Mesh _quadMesh;

    [Authored]
    private readonly Material _cloudsMaterial;

    protected override void OnStart()
    {
        var offset = _volumeSize / _volumeSamples / 2;
        for (var i = 0; i < _volumeSamples; i++)
        {
            var slice = new SceneObject("Slice", Owner) { Position = Owner.Position + new Vector3(0, offset * (_volumeSamples / 2f - i), 0) };
            var renderer = slice.Add<MeshRenderer>();
            renderer.Mesh = _quadMesh;
            renderer.SharedMaterials = [_cloudsMaterial];
        }
        _cloudsMaterial.Set("_cloudsPosition", Owner.Position.Y);
        _cloudsMaterial.Set("_cloudsHeight", _volumeSize);
    }
}
