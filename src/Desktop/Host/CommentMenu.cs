/*
 * Opens on a host event about a comment and sends the chosen order to the live server. Open stores
 * whom and what the menu is about in _target, and the buttons read it when they are clicked. Both
 * orders close the menu first, and the veil and the back button only close it.
 */
using System.Net.Http;

namespace Tesmira.Desktop;

/// <summary>What who gives a live can do about somebody's comment: take it away, or let the person no longer write.</summary>
internal sealed class CommentMenu : Component
{
    [Authored]
    private readonly SceneObject _menu;

    [Authored]
    private readonly SceneObject _veil;

    [Authored]
    private readonly TextGraphic _userName;

    [Authored]
    private readonly Button _hideButton;

    [Authored]
    private readonly Button _silenceButton;

    [Authored]
    private readonly TextGraphic _silenceLabel;

    [Authored]
    private readonly Button _backButton;

    /// <summary>
    /// Replaced as a whole at each opening, so no value of an earlier comment remains.
    /// </summary>
    private (int MediaId, string CommentId, string PumloId, bool IsBanned) _target;

    protected override void OnStart()
    {
        HostApp.Current.Heard.Subscribe(Hear).AddTo(this);
        _hideButton.Clicked.Subscribe(_ => OrderAsync("hide", new { _target.CommentId, _target.MediaId }).Forget()).AddTo(this);
        // One button serves both ways: it lifts the ban if the person was banned when the menu
        // opened, else it sets one.
        _silenceButton
            .Clicked.Subscribe(_ => OrderAsync(_target.IsBanned ? "unban" : "ban", new { _target.MediaId, _target.PumloId }).Forget())
            .AddTo(this);
        _veil.On(PointerAction.Click).Subscribe(_ => LeaveAsync().Forget()).AddTo(this);
        _backButton.Clicked.Subscribe(_ => LeaveAsync().Forget()).AddTo(this);
        BackKeyHelper.SubscribeForDialog(_backButton, () => LeaveAsync().Forget());
    }

    /// <summary>A comment that was held asks for its menu, and one that was tapped for who wrote it. Here that is the same.</summary>
    private void Hear(HostEvent heard)
    {
        // The two events differ in form: the first carries the media id as text, the second as a
        // number and the person under another key.
        if (heard is { Name: "CommentMenu", Action: "Open" })
            Open(int.Parse(heard.Text("mediaId")), heard.Text("pumloId"), heard);
        else if (heard is { Name: "ViewerProfile", Action: "Open" })
            Open(heard.Number("mediaId"), heard.Text("targetPumloId"), heard);
    }

    private void Open(int mediaId, string pumloId, HostEvent heard)
    {
        // No menu opens for a comment without a writer or for the user's own.
        if (pumloId == "" || HostApp.Current.IsUser(pumloId))
            return;
        _target = (mediaId, heard.Text("commentId"), pumloId, heard.Truth("isCommentBanned"));
        var name = heard.Text("userName");
        _userName.Text = name;
        _silenceLabel.Text = Localizer.GetFormattedString(_target.IsBanned ? Label.LiveCommentUnsilence : Label.LiveCommentSilence, name);
        _menu.Require<FadeInAnimation>().StartAnimation(0.24f);
    }

    private async Task OrderAsync(string order, object about)
    {
        // What the order is about was already gathered at the click, so another menu opening
        // during this fade doesn't change it.
        await LeaveAsync();
        try
        {
            await HostApp.Current.CallAsUserAsync($"v2/live/comment/{order}", about, Lifetime);
        }
        catch (HttpRequestException)
        {
            HostApp.Current.Say(Localizer.GetString(Label.ServerErrorNetworkError));
        }
    }

    private async Task LeaveAsync()
    {
        // The fade must end before the menu is switched off, or it would vanish at once.
        await _menu.Require<FadeOutAnimation>().StartAnimationAsync(0.16f);
        _menu.Active = false;
    }
}
