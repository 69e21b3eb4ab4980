using System.Globalization;

namespace Tesmira.Workshop;

/// <summary>Sliders for what every piece may want tuned by eye: the moment of the cut scene that plays, and the camera that shows it.</summary>
internal static class Tuning
{
    public static void Begin(Bench bench)
    {
        // Games have cameras of their own, in place of the main one.
        var brain = App.Scene.GetAll<CameraBrain>().FirstOrDefault(static brain => brain.Showing != null);
        var camera = brain != null ? brain.Owner.Require<Camera>() : App.Scene.MainCamera!;
        var player = App.Scene.GetAll<TimelinePlayer>().FirstOrDefault(static player => player.IsPlaying);
        var moment = player == null ? null : AddMoment(bench, player);
        var virtualCamera = brain?.Showing;
        var view =
            virtualCamera == null
                ? AddView(bench, camera, camera.FieldOfView, angle => camera.FieldOfView = angle)
                : AddView(bench, virtualCamera, virtualCamera.FieldOfView, angle => virtualCamera.FieldOfView = angle);
        bench.LineToPaste = () => moment?.Invoke() + view();
    }

    private static Func<string> AddMoment(Bench bench, TimelinePlayer player)
    {
        bench.Switch("Stands still", isOn: true).Subscribe(static isStill => App.Time.Scale = isStill ? 0 : 1);
        bench.Lifetime.Register(static () => App.Time.Scale = 1);
        var second = bench.Number("Second", (float)player.Time, 0, (float)player.Timeline!.Length);
        second.Subscribe(now => player.Time = now);
        return () => Line($"at=\"{second.Value:0.##}\"\n");
    }

    /// <summary>The lines are written like the camera's in its file, which its name helps to find.</summary>
    private static Func<string> AddView(Bench bench, Component lens, float fieldOfView, Action<float> setFieldOfView)
    {
        var camera = lens.Owner;
        var position = camera.LocalPosition;
        var angles = camera.LocalAngles;
        var right = bench.Number("Right", position.X, position.X - 2, position.X + 2);
        var up = bench.Number("Up", position.Y, position.Y - 2, position.Y + 2);
        var ahead = bench.Number("Ahead", position.Z, position.Z - 3, position.Z + 3);
        var tilt = bench.Number("Tilt", Rotations.Difference(0, angles.X), -90, 90);
        var turn = bench.Number("Turn", Rotations.Difference(0, angles.Y), -180, 180);
        var angle = bench.Number("Field of view", fieldOfView, 10, 90);
        // In every frame, since timelines and the program move cameras too.
        camera
            .Each(Stage.Late)
            .TakeUntil(bench.Lifetime)
            .Subscribe(_ =>
            {
                camera.LocalPosition = new Vector3(right.Value, up.Value, ahead.Value);
                camera.LocalAngles = new Vector3(tilt.Value, turn.Value, angles.Z);
                setFieldOfView(angle.Value);
            });
        return () =>
            Line($"<Object name=\"{camera.Name}\" at=\"{right.Value:0.##} {up.Value:0.##} {ahead.Value:0.##}\" ")
            + Line($"angles=\"{tilt.Value:0.#} {turn.Value:0.#} {angles.Z:0.#}\">\n")
            + Line($"  <{lens.GetType().Name} fieldOfView=\"{angle.Value:0.#}\"");
    }

    /// <summary>Writes numbers as files do, whatever the user's language.</summary>
    private static string Line(FormattableString line) => line.ToString(CultureInfo.InvariantCulture);
}
