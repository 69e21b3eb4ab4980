namespace Tesmira.Desktop;

/// <summary>A sheet of the host stands beside the scene, at the right. Over the front page, which has no scene, it stands in the middle.</summary>
internal sealed class SheetPlace : Component
{
    /// <summary>How wide it may become there, for a sheet that is full of cards or pictures.</summary>
    [Authored]
    private readonly float _widthOverPage = 375;

    private float _widthBesideScene;

    protected override void OnCreate() => _widthBesideScene = Owner.Rect.MaxWidth;

    protected override void OnEnable()
    {
        var isOverPage = !HostApp.IsViewOpen;
        Owner.Rect.Pivot = new Vector2(isOverPage ? 0.5f : 1, 0);
        Owner.Rect.MaxWidth = isOverPage ? _widthOverPage : _widthBesideScene;
    }
}
