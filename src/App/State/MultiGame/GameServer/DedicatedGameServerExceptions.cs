namespace Tesmira.Features;

/// <summary>The server could not be reached, or did not answer the handshake.</summary>
public sealed class DedicatedGameServerConnectException(Exception? cause = null) : Exception("The game server does not answer.", cause);

/// <summary>Connecting, a write or the rest of a frame took too long.</summary>
public sealed class DedicatedGameServerTimeoutException() : Exception("The game server is too slow.");

public sealed class DedicatedGameServerDataExchangeException(Exception cause) : Exception("The link to the game server broke.", cause);
