namespace Tesmira.Desktop;

/// <summary>Asks friends into a live, or into its game: says how they get on stage, and copies a message with the address.</summary>
internal sealed class Invitation : RowSheet
{
    public override void Install() => On("NoticeFriendsView", "Open", Offer);

    private void Offer(HostEvent heard)
    {
        var address = $"{Host.Address}viewer/{heard.Text("mediaId")}";
        Open(Text(Label.HostInviteTitle), heard.Text("gameId") == "0" ? "" : Text(Label.HostInviteToPlay));
        AddRow(heard.Text("title"), heard.Text("nickname"));
        AddButton(AddRow(address), "CopyButton", Text(Label.HostCommentCopy), Copy);

        Task Copy()
        {
            App.Input.Clipboard = $"{heard.Text("title")} {address}";
            Hide();
            Host.SayDone(Text(Label.HostAddressCopied));
            return Task.CompletedTask;
        }
    }
}
