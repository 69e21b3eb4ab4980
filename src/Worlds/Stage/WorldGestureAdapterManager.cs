namespace Tesmira.Worlds;

/// <summary>Makes buttons in the world tappable. Their taps don't count as taps on the screen, which would toggle the live's controls.</summary>
public sealed class WorldGestureAdapterManager(Container container)
{
    public void Adapt(Button button)
    {
        if (
            button.Owner.GetAbove<Canvas>() is { Place: CanvasPlace.World } canvas
            && canvas.Camera == null
            && canvas.Owner.Get<WorldCameraInjector>() is null
        )
            container.Add<WorldCameraInjector>(canvas.Owner);
    }
}
