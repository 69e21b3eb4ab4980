namespace Tesmira.Avatars;

/// <summary>A part without which the avatar cannot be shown is missing or broken.</summary>
public sealed class InvalidPartException(string message) : Exception(message);
