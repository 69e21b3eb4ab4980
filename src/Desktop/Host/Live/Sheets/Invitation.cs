namespace Tesmira.Desktop;

/// <summary>Invites friends to a live: copies a message with its address, and for a game says how they get on stage.</summary>
internal sealed class Invitation : RowSheet
{
    public override void Install() => On("NoticeFriendsView", "Open", ShowInvitation);

    private void ShowInvitation(HostEvent viewEvent)
    {
        var address = $"{Host.Address}viewer/{viewEvent.Text("mediaId")}";
        Open(Text(Label.HostInviteTitle), viewEvent.Text("gameId") == "0" ? "" : Text(Label.HostInviteToPlay));
        AddRow(viewEvent.Text("title"), viewEvent.Text("nickname"));
        AddButton(AddRow(address), "CopyButton", Text(Label.HostCommentCopy), Copy);

        Task Copy()
        {
            App.Input.Clipboard = $"{viewEvent.Text("title")} {address}";
            Hide();
            Host.ShowDoneToast(Text(Label.HostAddressCopied));
            return Task.CompletedTask;
        }
    }
}
