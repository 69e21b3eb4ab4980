namespace Tesmira.Features;

/// <summary>Something that a comment can do in place of being posted. Its methods tell whether they have consumed the comment.</summary>
public interface ICommentCommand
{
    /// <summary>For analytics. A command without one is never registered.</summary>
    string? Name => AcceptCommandNames.FirstOrDefault();

    /// <summary>The words that choose it, each with its "/".</summary>
    IReadOnlyList<string> AcceptCommandNames { get; }

    /// <summary>Prefixes of the URLs that it handles.</summary>
    IReadOnlyList<string> AcceptUrlPrefixes => [];

    /// <param name="args">The comment's words; the first is the command.</param>
    /// <param name="isViewer">Whether a viewer typed the comment, in the host's own interface.</param>
    bool Evaluate(string[] args, bool isViewer);

    bool EvaluateUrl(string url, bool isViewer) => false;
}
