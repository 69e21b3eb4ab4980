namespace Tesmira.Features;

/// <summary>The buttons for decorating, which both the room's window and the live's overlay have.</summary>
internal sealed record RoomButtons(SceneObject Root, Button Build, Button Close, Button Item, Button Gacha, Button Trash)
{
    /// <summary>Where build mode is behind a menu: the entry there, and the button that opens the menu.</summary>
    public (Button Entry, Button Opener)? Menu { get; init; }

    /// <summary>Connects the buttons to the room until <see cref="Root"/> is destroyed.</summary>
    public void Connect(RoomService room, DialogFactory dialogFactory)
    {
        room.Buttons = this;
        Disposable
            .Combine(
                Build.Clicked.Subscribe(_ => room.IsBuildMode.Value = true),
                Close.ClickedOrBackKey().Subscribe(_ => room.IsBuildMode.Value = false),
                Item.Clicked.Subscribe(_ => room.NotifyRoomItemButtonTapped()),
                Gacha.Clicked.Subscribe(_ => room.NotifyRoomGachaButtonTapped()),
                Trash.Clicked.Subscribe(_ => ConfirmPutAwayAllAsync(room, dialogFactory).Forget()),
                Disposable.Create(() => room.Forget(this))
            )
            .AddTo(Root);
    }

    /// <summary>Asks before it puts all furniture away. The dialog closes with the room's window.</summary>
    private async Task ConfirmPutAwayAllAsync(RoomService room, DialogFactory dialogFactory)
    {
        var putsAway = await dialogFactory.ConfirmAsync(
            Localizer.GetString(Label.RoomDecorationDialogPutAwayAllTitle),
            Localizer.GetString(Label.RoomDecorationPutAwayAllSubtext),
            Label.RoomDecorationDialogPutAwayAllBody,
            Label.CommonCancel,
            Trash.Lifetime
        );
        if (putsAway)
            room.NotifyPutAwayAllDialogOkTapped();
    }
}
