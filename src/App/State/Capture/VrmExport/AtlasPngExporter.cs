/*
 * Packs many small pictures into a fixed number of sheets in memory and saves each sheet as a PNG.
 * A count of filled cells per sheet gives the next free position, so pictures land in the order of
 * the calls. Nothing reaches the disk until the export, which neither clears the sheets nor resets
 * the counts.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>Collects cut-outs of pictures in very large transparent textures, and writes those as PNG files.</summary>
public sealed class AtlasPngExporter
{
    public const int ExportAtlasPngWidth = 12288;
    public const int ExportAtlasPngHeight = 12288;

    private readonly ImageTexture[] _textures;
    private readonly int[] _counts;

    public AtlasPngExporter(int textureNum)
    {
        if (textureNum < 1)
            throw new ArgumentException("textureNum must be > 0");
        _textures = [.. Enumerable.Range(0, textureNum).Select(_ => new ImageTexture(ExportAtlasPngWidth, ExportAtlasPngHeight))];
        _counts = new int[textureNum];
    }

    /// <summary>Copies a rectangle into the next free cell, counted in rows from the upper left.</summary>
    public void ReadPixels(int textureIndex, RenderTarget picture, Rect source)
    {
        var width = (int)source.Width;
        var height = (int)source.Height;
        // The cell is worked out from this picture's size, so pictures on one sheet need the same
        // size, from 1 to 12288 pixels wide. At 1024 by 1024 a row holds 12; count 13 gives row 1,
        // column 1, so x is 1024 and y, measured from the bottom, is 10240.
        var (row, column) = Math.DivRem(_counts[Checked(textureIndex)], ExportAtlasPngWidth / width);
        ReadPixels(textureIndex, picture, source, width * column, ExportAtlasPngHeight - (row + 1) * height);
        _counts[textureIndex]++;
    }

    /// <summary>
    /// Leaves the count alone, so the next automatic cell may cover what is placed here.
    /// </summary>
    public void ReadPixels(int textureIndex, RenderTarget picture, Rect source, int destX, int destY) =>
        _textures[Checked(textureIndex)].ReadFrom(picture, source, destX, destY);

    public void ExportAll(string? exportDirFullPath)
    {
        if (string.IsNullOrEmpty(exportDirFullPath))
            throw new ArgumentException("exportDirFullPath is null or empty");
        // Taken once, so the files of one export share it and differ by index.
        var stamp = DateTime.Now.ToString("yyyyMMdd-HHmm-ss", CultureInfo.InvariantCulture);
        foreach (var (index, texture) in _textures.Index())
            File.WriteAllBytes(Path.Combine(exportDirFullPath, $"{stamp}-{index}.png"), texture.Encode(ImageFormat.Png));
    }

    private int Checked(int textureIndex) =>
        textureIndex >= 0 && textureIndex < _textures.Length ? textureIndex : throw new ArgumentException("illegal textureIndex=" + textureIndex);
}
