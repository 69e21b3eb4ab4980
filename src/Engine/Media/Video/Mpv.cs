/*
 * Binds the native mpv functions, with the structs and constants that cross the boundary. Load
 * finds the library once, on the first use of Handle, and directs the imports to it, so
 * IsInstalled has to be read before the first call. Playback then creates and initializes a
 * player, adds a renderer, loops over WaitEvent and UpdateRenderer, and frees the renderer before
 * it destroys the player.
 */
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The calls of libmpv that a playback needs. The library is the system's, and may be absent.</summary>
internal static unsafe partial class Mpv
{
    public const int FlagFormat = 3;
    public const int NumberFormat = 5;
    public const int EndedByError = 4;

    /// <summary>The bit that <see cref="UpdateRenderer"/> sets when there is something new to draw.</summary>
    public const ulong NewFrame = 1;

    private const string Library = "mpv";

    /// <summary>
    /// Runs Load at most once, which matters because a second SetDllImportResolver for the same
    /// assembly throws.
    /// </summary>
    private static readonly Lazy<nint> Handle = new(Load);

    public enum EventId
    {
        None = 0,
        CommandReply = 5,
        EndFile = 7,
        PlaybackRestart = 21,
        PropertyChange = 22,
    }

    public enum RenderKey
    {
        Api = 1,
        BlockForTargetTime = 12,
        Skip = 13,
        Size = 17,
        Format = 18,
        Stride = 19,
        Pixels = 20,
    }

    public static bool IsInstalled => Handle.Value != 0;

    /// <summary>The address of <see cref="Wakeup"/>, to be given as a callback.</summary>
    public static nint WakeupCallback => NativeLibrary.GetExport(Handle.Value, "mpv_wakeup");

    [LibraryImport(Library, EntryPoint = "mpv_create")]
    public static partial nint Create();

    [LibraryImport(Library, EntryPoint = "mpv_initialize")]
    public static partial int Initialize(nint player);

    [LibraryImport(Library, EntryPoint = "mpv_terminate_destroy")]
    public static partial void Destroy(nint player);

    [LibraryImport(Library, EntryPoint = "mpv_set_option_string", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int SetOption(nint player, string name, string value);

    /// <param name="words">Ends with null.</param>
    [LibraryImport(Library, EntryPoint = "mpv_command_async", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int Command(nint player, ulong reply, string?[] words);

    /// <summary>
    /// The reply number comes back in Event.Reply with a change. Playback passes the index in its
    /// table, so "duration", observed with 1, lands in _properties[1].
    /// </summary>
    [LibraryImport(Library, EntryPoint = "mpv_observe_property", StringMarshalling = StringMarshalling.Utf8)]
    public static partial int Observe(nint player, ulong reply, string name, int format);

    /// <summary>
    /// The event lies in the library's memory and the next call for this player overwrites it, so
    /// Data must be read before waiting again. When the seconds run out, Id is None.
    /// </summary>
    [LibraryImport(Library, EntryPoint = "mpv_wait_event")]
    public static partial Event* WaitEvent(nint player, double seconds);

    [LibraryImport(Library, EntryPoint = "mpv_wakeup")]
    public static partial void Wakeup(nint player);

    [LibraryImport(Library, EntryPoint = "mpv_error_string")]
    public static partial nint ErrorText(int error);

    [LibraryImport(Library, EntryPoint = "mpv_render_context_create")]
    public static partial int CreateRenderer(out nint renderer, nint player, RenderParameter* parameters);

    /// <summary>
    /// The callback receives only the argument. Playback pairs Wakeup's address with the player, so
    /// a new frame ends its WaitEvent early.
    /// </summary>
    [LibraryImport(Library, EntryPoint = "mpv_render_context_set_update_callback")]
    public static partial void OnNewFrame(nint renderer, nint callback, nint argument);

    [LibraryImport(Library, EntryPoint = "mpv_render_context_update")]
    public static partial ulong UpdateRenderer(nint renderer);

    [LibraryImport(Library, EntryPoint = "mpv_render_context_render")]
    public static partial int Render(nint renderer, RenderParameter* parameters);

    [LibraryImport(Library, EntryPoint = "mpv_render_context_free")]
    public static partial void FreeRenderer(nint renderer);

    private static nint Load()
    {
        foreach (var name in (string[])["libmpv.so.2", "libmpv.2.dylib", "libmpv-2.dll"])
            if (NativeLibrary.TryLoad(name, out var library))
            {
                // The imports ask for "mpv" and get the handle found above. For another name, 0
                // lets the runtime search as usual.
                NativeLibrary.SetDllImportResolver(typeof(Mpv).Assembly, (asked, _, _) => asked == Library ? library : 0);
                return library;
            }
        return 0;
    }

    /// <summary>
    /// Mirrors the native layout, so the order and types of the fields are fixed. Id decides what
    /// Data points to.
    /// </summary>
    public readonly struct Event
    {
        public readonly EventId Id;
        public readonly int Error;
        public readonly ulong Reply;
        public readonly void* Data;
    }

    public readonly struct Property
    {
        public readonly nint Name;

        /// <summary>0 while it has no value.</summary>
        public readonly int Format;
        public readonly void* Value;
    }

    public readonly record struct EndFile(int Reason, int Error);

    /// <summary>
    /// An array of these carries no length: an entry of default, with key 0, ends it.
    /// </summary>
    public readonly struct RenderParameter(RenderKey key, void* value)
    {
        public readonly RenderKey Key = key;
        public readonly void* Value = value;
    }
}
