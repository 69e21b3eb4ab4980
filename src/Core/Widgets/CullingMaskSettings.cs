namespace Tesmira.Core;

/// <summary>Layers by name, to be given to a camera. Without a camera or without settings nothing happens.</summary>
public sealed class CullingMaskSettings(params string[] layerNames)
{
    public uint Mask => App.Layers.MaskOf(layerNames);

    public static void ApplyCullingMask(Camera? camera, CullingMaskSettings? settings)
    {
        if (camera != null && settings is not null)
            camera.LayerSet = settings.Mask;
    }
}
