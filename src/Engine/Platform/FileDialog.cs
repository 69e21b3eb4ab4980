using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>The system's dialog for choosing a file.</summary>
public static class FileDialog
{
    /// <summary>Completes with the chosen path, or with null when the user cancels. Fails when the system has no such dialog.</summary>
    public static unsafe Task<string?> OpenAsync()
    {
        if (AppHost.Current.Options.Offscreen)
            return Task.FromException<string?>(new PlatformNotSupportedException("A program without a window has none."));
        var completion = new TaskCompletionSource<string?>(TaskCreationOptions.RunContinuationsAsynchronously);
        var folder = Environment.GetFolderPath(Environment.SpecialFolder.MyPictures);
        // The handle keeps the task alive until the system answers, since there may be no other reference to it.
        SDL_ShowOpenFileDialog(&OnFileChosen, GCHandle.ToIntPtr(GCHandle.Alloc(completion)), null, null, 0, folder == "" ? null : folder, false);
        return completion.Task;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static unsafe void OnFileChosen(nint userData, byte** files, int filter)
    {
        var handle = GCHandle.FromIntPtr(userData);
        var completion = (TaskCompletionSource<string?>)handle.Target!;
        handle.Free();
        if (files == null)
            completion.SetException(new PlatformNotSupportedException(SDL_GetError()));
        else
            completion.SetResult(Marshal.PtrToStringUTF8((nint)files[0]));
    }
}
