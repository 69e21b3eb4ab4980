using System.Collections.Immutable;

namespace Tesmira.LocalServers;

/// <summary>Somebody rings for others from a talk.</summary>
/// <param name="Number">Higher than that of every earlier call.</param>
/// <param name="Began">A monotonic timestamp.</param>
/// <param name="Guests">The caller and whom they have called, if nobody else may join the talk; null if everybody may.</param>
internal sealed record Call(int Number, long Began, IReadOnlyCollection<string>? Guests)
{
    /// <summary>For whom it rings. Those who decline, or have connected to the talk, are no longer among them.</summary>
    public required ImmutableHashSet<string> Callees { get; set; }

    /// <summary>Whether nobody is left who could still answer, since the last one has declined.</summary>
    public bool IsDeclined { get; set; }

    public bool IsOpenTo(string user) => Guests?.Contains(user) != false;
}
