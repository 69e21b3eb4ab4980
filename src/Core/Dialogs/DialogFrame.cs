namespace Tesmira.Core;

/// <summary>Marks the panel of a question, which messages leave free.</summary>
public sealed class DialogFrame : Component;
