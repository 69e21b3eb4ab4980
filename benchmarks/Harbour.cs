/*
 * Starts Home for its services and the user's avatar, hides it, and builds a harbour with four
 * copies of that avatar in front of a new camera. The parts list is fetched once and used for all
 * four. Loading is asynchronous, so Finish drives the app until each task is done before the next
 * step begins.
 */
using Tesmira.Avatars;
using Tesmira.Core;
using Tesmira.Desktop;
using Tesmira.Features;

namespace Benchmarks;

/// <summary>A whole scene, drawn: quay, water, a boat and four avatars. It may cost three times as much as <see cref="HomeDrawn"/>.</summary>
public sealed class Harbour : Home
{
    private const string Scene = "Assets/Tesmira/AssetBundle/MultiGames/Vodo/Models/Harbour.prefab";
    private static readonly Vector3[] Places = [new(-2, .85f, 2.7f), new(-1.2f, .85f, 2.2f), new(-1.8f, .85f, .9f), new(1, .38f, .7f)];

    public override bool Draws => true;

    public override void SetUp()
    {
        base.SetUp();
        var services = Container.Of(App.Scene.Get<MainInstaller>()!.Owner);
        var look = Finish(
            services.Resolve<PartsMasterService>().GetPartListAsync(services.Resolve<UserAvatarService>().GetCurrentUserAvatar()!, default)
        );
        // Home goes on behind it, unseen.
        foreach (var other in App.Scene.GetAll<Camera>().ToArray())
            other.Enabled = false;
        foreach (var canvas in App.Scene.GetAll<Canvas>().ToArray())
            canvas.Enabled = false;

        var harbour = Finish(App.Bundles.LoadAsync<ObjectTemplate>(Scene)).Create();
        foreach (var place in Places)
        {
            var avatar = Finish(services.Resolve<CharacterViewFactory>().CreateCharacterViewAsync(look, null, default))!.CharacterView!.Owner;
            avatar.SetParent(harbour, Keep.Local);
            avatar.Position = place;
        }
        // Comes after the avatars are attached, so that they get the layer too; the new camera
        // shows nothing else.
        foreach (var part in harbour.SelfAndBelow())
            part.Layer = App.Layers.IndexOf("World");
        var camera = new SceneObject("Camera") { Position = new Vector3(-1.6f, 4.6f, 11.5f) }.Add<Camera>();
        camera.LayerSet = App.Layers.MaskOf("World");
        camera.Main = true;
        camera.FieldOfView = 50;
        camera.Clear = CameraClear.Color;
        camera.Background = new Color(.81f, .92f, .98f);
        camera.Owner.LookAt(new Vector3(-.2f, 1, 1));
    }

    /// <summary>
    /// Steps the app while it waits, because the tasks may need its frames to go on; blocking on
    /// the result would stop them. A failed task throws here.
    /// </summary>
    private static T Finish<T>(Task<T> task)
    {
        while (!task.IsCompleted)
            AppHost.Current.Step();
        return task.Result;
    }
}
