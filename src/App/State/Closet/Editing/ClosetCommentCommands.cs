/*
 * Both commands check the words of a comment and pass the work to LiveClosetService, returning
 * false only when the words don't fit.
 */
namespace Tesmira.Features;

/// <summary>"/avatar backup" stores the current look, "/avatar restore" goes back to it.</summary>
public sealed class AvatarCommentCommand(LiveClosetService liveClosetService, AppLifecycleService appLifecycleService) : ICommentCommand
{
    public IReadOnlyList<string> AcceptCommandNames => ["/avatar"];

    public bool Evaluate(string[] args, bool isViewer)
    {
        // Matches exactly two words, the second case-sensitive, so "/avatar" alone or "/avatar
        // backup now" returns false.
        if (args is [_, "backup"])
            liveClosetService.BackupCurrentAvatar();
        else if (args is [_, "restore"])
            liveClosetService.RestoreCurrentAvatar(appLifecycleService.GetCancellationTokenOnClosing()).Forget();
        else
            return false;
        return true;
    }
}

/// <summary>"/look 2" changes into the second saved look.</summary>
public sealed class AvatarLookCommentCommand(LiveClosetService liveClosetService, AppLifecycleService appLifecycleService) : ICommentCommand
{
    public IReadOnlyList<string> AcceptCommandNames => ["/slot", "/look"];

    public bool Evaluate(string[] args, bool isViewer)
    {
        if (args is not [_, var word] || !int.TryParse(word, out var number) || number is < 1 or > UserAvatarService.AvatarLookMax)
            return false;
        // Users count from 1 and indexes from 0, so "/look 2" selects index 1. The change isn't
        // awaited: true means only that it was started.
        liveClosetService.SelectAvatarLook(number - 1, appLifecycleService.GetCancellationTokenOnClosing()).Forget();
        return true;
    }
}
