namespace Tesmira.Features;

/// <summary>"/image ADDRESS" or "/image FILE" shows an image on the owner's stage.</summary>
public sealed class PresentationImageCommentCommand(LivePresentationService presentation) : ICommentCommand
{
    public IReadOnlyList<string> AcceptCommandNames { get; } = ["/image"];

    public bool Evaluate(string[] args, bool isViewer)
    {
        if (isViewer || args is not [_, var url])
            return false;
        presentation.LoadAndSendImage(url);
        return true;
    }
}
