namespace Tesmira.Core;

/// <summary>The UI camera, and the canvases of the main scene that all windows share.</summary>
public sealed class UIManager : Component
{
    public const string GachaResultGiftCanvasName = "GachaResultGiftCanvas";

    /// <summary>Draws every canvas of the screen, so its layers decide which of them are seen.</summary>
    [Authored]
    public Camera UiCamera { get; private set; }

    /// <summary>Over the windows, under the dialogs.</summary>
    [Authored]
    public SceneObject LowCanvas { get; private set; }

    /// <summary>Dialogs, and what pops up over a window.</summary>
    [Authored]
    public SceneObject MiddleCanvas { get; private set; }

    /// <summary>Holds the loading cover, over the windows and the low canvas and under all dialogs.</summary>
    [Authored]
    public SceneObject CoverCanvas { get; private set; }

    /// <summary>Where gacha results are shown: the middle canvas, until the effect of a draw puts its own here.</summary>
    public SceneObject? GachaResultGiftCanvas { get; set; }

    public bool IsAvailableGachaCanvas => GachaResultGiftCanvas != null && GachaResultGiftCanvas.Name == GachaResultGiftCanvasName;

    /// <summary>Limits which layers of the UI are visible, for a screenshot or a movie.</summary>
    public void SetUICullingMaskSettings(CullingMaskSettings? settings) => CullingMaskSettings.ApplyCullingMask(UiCamera, settings);

    public void ResetUICullingMaskSettings() => SetUICullingMaskSettings(new(Layer.UI, Layer.ContentUI, Layer.DebugUI));

    protected override void OnCreate()
    {
        GachaResultGiftCanvas = MiddleCanvas;
        App.Ui.Camera = UiCamera;
    }
}
