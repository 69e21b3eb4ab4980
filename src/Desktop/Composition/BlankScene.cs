namespace Tesmira.Desktop;

/// <summary>The start-up scene. It only loads the main scene, so that the window appears before that is ready.</summary>
internal sealed class BlankScene : Component
{
    protected override void OnStart() => App.Scene.LoadAsync("Tesmira/Scenes/Main").Forget();
}
