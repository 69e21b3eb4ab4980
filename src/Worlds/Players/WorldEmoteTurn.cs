namespace Tesmira.Worlds;

/// <summary>Waves and dances are for those who watch: an avatar that stands turns to the camera for them.</summary>
public sealed class WorldEmoteTurn(WorldCameraManager cameras, AvatarEmoteControllerHolder emotes)
{
    private const float TurnSeconds = 0.25f;

    public void Follow(SimpleWorldAvatarContext avatar)
    {
        if (emotes.Controller == null)
            return;
        emotes
            .Controller.OnExecuteEmote.Where(_ => avatar.StandsStill && cameras.Parameter.Mode == WorldCameraMode.Tps)
            .Subscribe(_ => TurnToCamera(avatar.Root))
            .AddTo(avatar.Root);
    }

    private void TurnToCamera(SceneObject root)
    {
        var start = root.Angles;
        var turn = Rotations.Difference(start.Y, cameras.Parameter.Angle.Y + 180);
        Tween.Value(0, turn, TurnSeconds, angle => root.Angles = start with { Y = start.Y + angle }).BoundTo(root);
    }
}
