namespace Tesmira.Core;

public static class ReleaseHelper
{
    /// <summary>Destroys the copies of materials that the renderers of the component's tree use and, if requested, their main textures.</summary>
    public static void DestroyMaterials(Component? component, bool isReleaseTexture = false)
    {
        if (component == null)
            return;
        foreach (var material in component.Owner.GetAllBelow<Renderer>(inactiveToo: true).SelectMany(renderer => renderer.Materials))
        {
            if (isReleaseTexture && material.GetTexture("_MainTex") is { } texture)
                texture.Destroy();
            material.Destroy();
        }
    }
}
