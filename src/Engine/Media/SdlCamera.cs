/*
 * Wraps SDL's camera API for one open camera, and lists the cameras of the machine. `StartDriver`
 * has to succeed before the list or the constructor can find any. `CameraFeed` constructs an
 * instance on its thread and calls `TryRead` in a loop. An `IOException` from either makes it
 * dispose what it has opened, wait and construct a new one, which searches the list afresh.
 */
using SDL;
using static SDL.SDL3;

namespace Engine;

/// <summary>A camera of the machine.</summary>
internal sealed unsafe class SdlCamera : ICameraSource
{
    private const int PollMilliseconds = 4;
    private readonly SDL_CameraID _id;
    private readonly SDL_Camera* _camera;

    public SdlCamera(CameraDevice device, int width, int height, int frameRate)
    {
        // By name: a camera that was plugged in again has a new id. While it is missing, the best one that faces the same way stands in.
        _id = List()
            .Where(camera => camera.Device.FacesUser == device.FacesUser)
            .OrderByDescending(camera => camera.Device.Name == device.Name)
            .ThenByDescending(static camera => camera.Device.MaxWidth)
            .FirstOrDefault()
            .Id;
        // With no camera facing that way, `FirstOrDefault` gives a default tuple, whose id is 0.
        if (_id == 0)
            throw new IOException("It is unplugged.");

        // SDL would stretch the picture to a size that the camera lacks.
        var format = Formats(_id)
            .DefaultIfEmpty(new SDL_CameraSpec { width = width, height = height })
            .MinBy(format => Math.Abs(format.width - width) + Math.Abs(format.height - height));
        // Only the size of the nearest format is kept. For 1280x720, an offered 640x480 (off by
        // 640 + 240 = 880) beats 1920x1080 (640 + 360 = 1000). ABGR8888 names a packed integer; in
        // little-endian memory its bytes run R, G, B, A, as `CameraFrame` needs them.
        format.format = SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888;
        format.colorspace = SDL_Colorspace.SDL_COLORSPACE_SRGB;
        format.framerate_numerator = frameRate;
        format.framerate_denominator = 1;
        _camera = SDL_OpenCamera(_id, &format);
        if (_camera == null)
            throw new IOException(SDL_GetError());
    }

    public static bool StartDriver() => SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);

    public static void StopDriver() => SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_CAMERA);

    public static List<(SDL_CameraID Id, CameraDevice Device)> List() =>
        [
            .. from id in Ids()
            let facesUser = SDL_GetCameraPosition(id) != SDL_CameraPosition.SDL_CAMERA_POSITION_BACK_FACING
            select (id, new CameraDevice(SDL_GetCameraName(id) ?? "", facesUser, Formats(id).DefaultIfEmpty().Max(format => format.width))),
        ];

    public bool TryRead(CameraFrame buffer)
    {
        ulong time;
        var frame = SDL_AcquireCameraFrame(_camera, &time);
        if (frame == null)
        {
            // Negative means refused. While the user has yet to answer it is 0, and polling goes
            // on.
            if ((int)SDL_GetCameraPermissionState(_camera) < 0)
                throw new IOException("The system does not allow it.");
            Thread.Sleep(PollMilliseconds);
            return false;
        }
        var pixels = buffer.Resize(frame->w, frame->h);
        // SDL's rows may be padded up to `pitch`, while the buffer's are packed, so each is copied
        // by itself.
        var rowBytes = frame->w * PixelRows.PixelBytes;
        for (var row = 0; row < frame->h; row++)
            new Span<byte>((byte*)frame->pixels + row * frame->pitch, rowBytes).CopyTo(pixels[(row * rowBytes)..]);
        // The pixels belong to SDL, so they are copied before this and not touched after.
        SDL_ReleaseCameraFrame(_camera, frame);

        // An unplugged camera goes on delivering black frames.
        if (!Ids().Contains(_id))
            throw new IOException("It is unplugged.");
        return true;
    }

    public void Dispose() => SDL_CloseCamera(_camera);

    private static SDL_CameraID[] Ids()
    {
        var count = 0;
        var list = SDL_GetCameras(&count);
        var ids = new Span<SDL_CameraID>(list, count).ToArray();
        SDL_free(list);
        return ids;
    }

    private static SDL_CameraSpec[] Formats(SDL_CameraID id)
    {
        var count = 0;
        var list = SDL_GetCameraSupportedFormats(id, &count);
        var formats = new SDL_CameraSpec[count];
        for (var i = 0; i < count; i++)
            formats[i] = *list[i];
        // One call frees the pointers and the formats behind them, hence the copies above.
        SDL_free(list);
        return formats;
    }
}
