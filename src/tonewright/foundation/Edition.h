#pragma once

class Customization;

// Which edition a program is. Every program defines these two in one small file of its own.
namespace Edition {

// The switchboard of this edition. Customization::instance() calls this once and keeps the object.
Customization* create();

// Whether this is the monitor maker's edition.
bool isNorvik();

} // namespace Edition
