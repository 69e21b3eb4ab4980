namespace Tesmira.MiniGames;

/// <summary>Where an element stands in a wide window, which has the live's buttons and chat beside the scene. In a narrow one it makes way for them.</summary>
public sealed class PlaceInWideWindow : Component
{
    [Authored]
    private readonly Vector2 _at;

    [Authored]
    private readonly Vector2 _size;

    protected override void OnCreate()
    {
        var rect = Owner.Rect;
        var narrowAt = rect.Position;
        var narrowSize = rect.SizeDelta;
        App.Frame.Watch(() => ChatPlace.HasRoomBesideScene(Owner.GetAbove<Canvas>()!.Owner.Rect.Area))
            .Subscribe(isWide =>
            {
                rect.Position = isWide ? _at : narrowAt;
                rect.SizeDelta = isWide ? _size : narrowSize;
            })
            .AddTo(this);
    }
}
