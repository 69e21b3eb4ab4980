namespace Tesmira.Workshop;

/// <summary>A line of the table: what a user has opened in a place, and what was wrong with it.</summary>
/// <param name="Way">The buttons that lead to it.</param>
/// <param name="Picture">What the user saw, as a PNG file.</param>
internal sealed record Opened(string Place, string User, string Way, string Faults, byte[] Picture)
{
    public override string ToString() => $"{Place, -11} {User, -7} {Way, -40} {Faults}".TrimEnd();
}
