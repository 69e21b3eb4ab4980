namespace Tesmira.Fishing;

/// <summary>Ties the canvas beside it to the game's camera.</summary>
public sealed class VodoCameraInjector : Component
{
    public static Camera? GetVodoCamera() => VodoBaseManager.Instance?.VodoCamera;

    protected override void OnCreate()
    {
        var canvas = Owner.Require<Canvas>();
        canvas.Place = CanvasPlace.Camera;
        canvas.Camera = GetVodoCamera() ?? App.Scene.MainCamera;
    }
}
