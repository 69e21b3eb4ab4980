/*
 * Passes messages that the chat service adds, removes or replaces to the list view, and sends what
 * the user does there back as chat messages or native events. Initialize sets up these
 * subscriptions, which end with its cancellation token, and only then starts the chat. Dispose
 * closes the chat in the service.
 */
namespace Tesmira.Features;

/// <summary>Connects the chat of a live to the list that shows it, and tells the host whose comment was tapped.</summary>
public sealed class ChatPresenter(
    ChatService chatService,
    LiveService liveService,
    IScreenService screenService,
    Preference preference,
    INativeInterfaceOutput nativeInterfaceOutput
) : IDisposable
{
    /// <summary>
    /// Null until Initialize has run.
    /// </summary>
    private ChatUiToolKitLayerView? _view;

    /// <summary>Starts showing the chat of the live that is on air.</summary>
    /// <param name="chatUiToolKitLayerView">The list, still empty.</param>
    /// <param name="cancellationToken">Ends with the window.</param>
    public void Initialize(ChatUiToolKitLayerView chatUiToolKitLayerView, CancellationToken cancellationToken)
    {
        _view = chatUiToolKitLayerView;
        // Reads the view from the field, which therefore has to be set before.
        UpdateCommentSize();
        chatService.OnAddData.Subscribe(chatUiToolKitLayerView.AddComment).RegisterTo(cancellationToken);
        chatService.OnRemoveData.Subscribe(chatUiToolKitLayerView.RemoveComment).RegisterTo(cancellationToken);
        chatService.OnReplaceData.Subscribe(chatUiToolKitLayerView.ReplaceComment).RegisterTo(cancellationToken);
        // The role is checked at each tap, not once here, so a change of role counts from the next
        // tap on.
        chatUiToolKitLayerView.OnClickChatCell.Where(_ => chatService.IsMediaOwnerOrModerator).Subscribe(OpenProfile).RegisterTo(cancellationToken);
        chatUiToolKitLayerView.OnLongTapChatCell.Where(_ => chatService.IsMediaOwnerOrModerator).Subscribe(OpenMenu).RegisterTo(cancellationToken);
        var field = chatUiToolKitLayerView.CommentField;
        field
            .OnCommentSendButtonTapped.Subscribe(comment => SendMessageAsync(comment, field, cancellationToken).Forget())
            .RegisterTo(cancellationToken);
        // Comes before the chat starts, so that the welcome is the first line and already waits
        // for the first one who enters.
        if (chatService.IsMediaOwnerOrModerator)
            Welcome(chatUiToolKitLayerView, cancellationToken);
        // With no live on air, the list is connected but no chat starts.
        if (liveService.OnAirMedia is { } media)
            chatService.StartChat(media.MediaId, media.GetCommentServerEndPointUrl());
    }

    /// <summary>
    /// Reads the preference anew, so call it after the setting has changed. Before Initialize it
    /// does nothing.
    /// </summary>
    public void UpdateCommentSize()
    {
        if (_view != null)
            _view.UpdateCommentSize((CommentSize.Type)preference.GetInt(PreferenceKey.LiveSettingCommentSize));
    }

    public void Dispose() => chatService.CloseChat();

    private void Welcome(ChatUiToolKitLayerView view, CancellationToken cancellationToken)
    {
        // A test wins over the rest. A moderator of a live with custom RTMP still gets
        // LiveWelcome, as LiveWelcomePc is for the owner only.
        var label =
            liveService.IsTest ? Label.LiveWelcomeTest
            : liveService.CustomRtmp.Value && chatService.IsMediaOwner ? Label.LiveWelcomePc
            : Label.LiveWelcome;
        // Needs an id, because the view ignores the removal of a line whose id is empty.
        var welcome = new ChatReceiveData
        {
            CommentId = nameof(Welcome),
            ContentType = ChatContentType.System,
            Content = Localizer.GetString(label),
        };
        view.AddComment(welcome);
        // It speaks of those who will come.
        if (label == Label.LiveWelcome)
            chatService
                .OnAddData.Where(static data => data.ContentType == ChatContentType.Enter)
                .Take(1)
                .Subscribe(_ => view.RemoveComment(welcome))
                .RegisterTo(cancellationToken);
    }

    private async Task SendMessageAsync(string message, CommentField field, CancellationToken cancellationToken)
    {
        // Only a result of false puts the text back into the field; an exception, as on
        // cancellation, skips that.
        if (!await chatService.SendChatMessageAsync(message, cancellationToken))
            field.RestoreUnsentComment(message);
    }

    private void OpenProfile(ChatReceiveData data)
    {
        // The welcome, for one, carries no user whose profile could open.
        if (data.ContentType == ChatContentType.System)
            return;
        nativeInterfaceOutput.SendEvent(
            NativeEventOutput.MakeViewerProfileOpenEvent(
                data.PumloId,
                screenService.CurrentScreenName,
                data.MediaId,
                data.Nickname,
                chatService.IsBannedPumloId(data.PumloId),
                // Without an id the host can't delete the line: that is only possible for comments.
                data.ContentType == ChatContentType.Viewer
                    ? data.CommentId
                    : ""
            )
        );
    }

    /// <summary>
    /// A gift sent with the comment "Hi" passes on "Hi"; if that comment is null or empty, the
    /// line's Content goes instead.
    /// </summary>
    private void OpenMenu(ChatReceiveData data) =>
        nativeInterfaceOutput.SendEvent(
            NativeEventOutput.MakeCommentMenuOpenEvent(
                data.CommentId,
                chatService.MediaId,
                data.PumloId,
                data.Nickname,
                data.GiftDetail.Comment is { Length: > 0 } comment ? comment : data.Content,
                (int)data.ContentType,
                chatService.IsBannedPumloId(data.PumloId)
            )
        );
}
