namespace Engine;

/// <summary>There is no display, or its driver cannot draw.</summary>
public sealed class WindowException(string message) : Exception(message);
