namespace Tesmira.Core;

/// <summary>A component during which the user's hands are full, such as a fight or a match against time.</summary>
public interface IKeepsUserBusy
{
    bool IsUserBusy { get; }
}
