namespace Tesmira.Core;

/// <summary>Kinds of messages to the host, sent by name.</summary>
public enum NativeInterfaceOutput
{
#pragma warning disable IDE1006 // these are the words that the host knows
    logError,
    openRegister,
    openLogin,
    nativeEvent,
#pragma warning restore IDE1006
}

/// <summary>Everything that this program tells its host.</summary>
public interface INativeInterfaceOutput
{
    void SendEvent(NativeInterfaceOutput nativeInterfaceOutput);

    /// <summary>Sends the value as JSON.</summary>
    void SendEvent(NativeInterfaceOutput nativeInterfaceOutput, object param);

    /// <summary>Sends an event of <see cref="NativeEventOutput"/>.</summary>
    void SendEvent(Dictionary<string, object?> nativeEvent) => SendEvent(NativeInterfaceOutput.nativeEvent, nativeEvent);

    /// <summary>Writes the event's textures to files and sends it with their paths.</summary>
    void SendTexture(TextureEventOutput output);
}
