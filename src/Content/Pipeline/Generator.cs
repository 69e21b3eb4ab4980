namespace Tesmira.Content;

/// <summary>
/// Makes one kind of content. The same sources must always give the same bytes, because a bundle is stored by its hash:
/// no clock, no random numbers without a fixed seed, no order that depends on threads.
/// </summary>
internal abstract class Generator
{
    /// <summary>Its name in messages and in the cache.</summary>
    public virtual string Name => GetType().Name;

    /// <summary>
    /// Files and folders of the project on which the result depends, its own code included. Nothing is made anew while
    /// they stay the same.
    /// </summary>
    public abstract IReadOnlyList<string> Sources { get; }

    /// <summary>Uses the bundles that the others made, so it runs after them, and again whenever those changed.</summary>
    public virtual bool IsLast => false;

    /// <summary>Makes everything and hands it to the output. A fault in a source is a <see cref="ContentException"/>.</summary>
    public abstract void Make(ProjectFolder project, ContentOutput output);
}

/// <summary>A fault in the authored content, told so that its author can mend it.</summary>
internal sealed class ContentException(string message) : Exception(message);
