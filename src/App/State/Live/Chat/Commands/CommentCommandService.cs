/*
 * Routes a comment to the command that claims it and tells the caller whether it was consumed.
 * Register fills two indexes, one by word and one for commands with URL prefixes. EvaluateCommand
 * tries the URL list for a lone https address, and the word index for text that starts with a
 * slash. LogCommand passes on the command's answer and reports consumed comments to the native
 * side.
 */
namespace Tesmira.Features;

/// <summary>Registry of the commands. Finds the one that a comment contains: "/word …", or a single URL.</summary>
public sealed class CommentCommandService
{
    private readonly INativeInterfaceOutput _nativeInterfaceOutput;
    private readonly Dictionary<string, ICommentCommand> _byWord = [];
    private readonly List<ICommentCommand> _forUrls = [];

    public CommentCommandService(INativeInterfaceOutput nativeInterfaceOutput, IReadOnlyList<ICommentCommand> defaultCommands)
    {
        _nativeInterfaceOutput = nativeInterfaceOutput;
        foreach (var command in defaultCommands)
            Register(command);
    }

    public static bool IsCommand(string message) => message.StartsWith('/');

    public static bool IsUrl(string message) => message.StartsWith("https://", StringComparison.Ordinal);

    /// <summary>Registers the command until the result is disposed. A word that is already taken stays with its first command.</summary>
    public IDisposable Register(ICommentCommand command)
    {
        if (string.IsNullOrEmpty(command.Name))
            return Disposable.Empty;
        // TryAdd runs inside the filter, so ToList is needed to perform it now and only once. Just
        // the words won here are kept, so disposing a command whose word was taken leaves the
        // first command's entry alone.
        var registeredWords = command.AcceptCommandNames.Where(word => _byWord.TryAdd(word, command)).ToList();
        if (command.AcceptUrlPrefixes.Count > 0)
            _forUrls.Add(command);
        return Disposable.Create(() =>
        {
            registeredWords.ForEach(word => _byWord.Remove(word));
            _forUrls.Remove(command);
        });
    }

    /// <summary>Whether a command has consumed the comment.</summary>
    public bool EvaluateCommand(string? message, bool isViewer)
    {
        if (string.IsNullOrEmpty(message))
            return false;
        var words = message.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        if (IsUrl(message) && words is [var url])
        {
            var handler = _forUrls.Find(command => command.AcceptUrlPrefixes.Any(prefix => url.StartsWith(prefix, StringComparison.Ordinal)));
            return handler is not null && LogCommand(handler, message, handler.EvaluateUrl(url, isViewer));
        }
        if (!IsCommand(message))
            return false;
        // The leading slash guarantees a first word. Empty pieces were dropped, so extra spaces
        // between the words do not change the arguments.
        if (_byWord.TryGetValue(words[0], out var named))
            return LogCommand(named, message, named.Evaluate(words, isViewer));
        // An unknown word from a non-viewer is reported, yet the comment still counts as not
        // consumed.
        if (!isViewer)
            _nativeInterfaceOutput.SendEvent(NativeEventOutput.MakeStreamerCommentCommandNotifyEvent(message));
        return false;
    }

    private bool LogCommand(ICommentCommand command, string message, bool isConsumed)
    {
        if (isConsumed)
            _nativeInterfaceOutput.SendEvent(NativeEventUserEventLog.MakeCommentCommand(command.Name!, message));
        return isConsumed;
    }
}
