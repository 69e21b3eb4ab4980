namespace Tesmira.Desktop;

/// <summary>The first scene does nothing but bring the main one, so that the window shows something at once.</summary>
internal sealed class BlankScene : Component
{
    protected override void OnStart() => App.Scene.LoadAsync("Tesmira/Scenes/Main").Forget();
}
