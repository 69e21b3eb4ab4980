namespace Tesmira.Worlds;

/// <summary>Makes buttons that stand in the world tappable. A tap that one takes is no tap on the screen, so the live's controls stay as they are.</summary>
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
